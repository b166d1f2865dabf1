export const rendererLogger = { info: (...line: unknown[]) => console.info(...line) };

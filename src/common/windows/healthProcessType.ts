/** Under these names processes tell the support process that they are alive. */
export const HealthProcessType = { STREAMING: "streaming", MAIN: "main" } as const;
export type HealthProcessType = (typeof HealthProcessType)[keyof typeof HealthProcessType];

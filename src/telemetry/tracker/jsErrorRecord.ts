/**
 * One form for whatever tells of a script error: a page's error event, a rejection, an error object
 * or the bare texts of an old-fashioned handler.
 */
export interface JsErrorRecord {
  lineno: unknown;
  colno: unknown;
  filename: string;
  message: unknown;
  stack: unknown;
  /** The error's name. */
  error_type: unknown;
  /** The kind of notice by which it was heard of. */
  error_code: unknown;
}

type Loose = Record<string, unknown>;

const LONGEST_FILE = 10_000;
const LONGEST_STACK = 100_000;
/** A line of a stack as Chromium and Node write it. */
const FRAME = /^\s*at (?:.*?\((.+?):(\d+):(\d+)\)|(.+?):(\d+):(\d+))\s*$/;
const HAS_FRAMES = /\n\s+at\s+/;

export function normalizeJsError(error: unknown, ...extra: unknown[]): JsErrorRecord | undefined {
  const found = isRejection(error) ? ofRejection(error) : ofError(error, extra);
  if (!found) return undefined;
  let file = found["filename"] || found["sourceURL"] || found["fileName"];
  let { lineno, colno } = found;
  if (typeof lineno !== "number") {
    lineno = found["line"] ?? found["lineNumber"] ?? lineno;
    colno = found["column"] ?? found["columnNumber"] ?? colno;
  }
  const { stack } = found;
  if (typeof stack === "string") {
    if ((typeof lineno !== "number" || typeof file !== "string") && HAS_FRAMES.test(stack)) {
      const frame = FRAME.exec(stack.split("\n")[1] ?? "");
      if (frame) [file, lineno, colno] = frame[1] ? frame.slice(1, 4) : frame.slice(4, 7);
    }
    file ||= /@(.+):\d+:\d+$/.exec(stack)?.[1];
  }
  return {
    lineno,
    colno,
    filename: shortFile(typeof file === "string" ? file : ""),
    message: found["message"],
    stack: typeof stack === "string" ? shortStack(stack) : stack,
    error_type: found["name"],
    error_code: found["type"],
  };
}

function isRejection(error: unknown): error is { type: string; reason: unknown } {
  return (error as { type?: unknown } | undefined)?.type === "unhandledrejection";
}

function ofRejection({ type, reason }: { type: string; reason: unknown }): Loose | undefined {
  if (typeof reason === "string") return { message: reason, type };
  return typeof reason === "object" && reason ? { ...fieldsOf(reason), type } : undefined;
}

function ofError(error: unknown, extra: readonly unknown[]): Loose | undefined {
  if (typeof error === "string") {
    const [filename, lineno, colno, inner] = extra;
    const { stack, name } = (inner ?? {}) as Loose;
    return { message: error, filename, lineno, colno, stack, name, type: "error" };
  }
  if (typeof error !== "object" || error === null) return undefined;
  const given = error as Loose;
  const inner = (given["error"] ?? {}) as Loose;
  return {
    stack: inner["stack"] ?? given["stack"],
    message: given["message"],
    lineno: given["lineno"] ?? given["line"] ?? given["lineNumber"],
    colno: given["colno"] ?? given["column"] ?? given["columnNumber"],
    name: inner["name"] ?? given["name"],
    type: given["type"],
    filename: given["filename"] ?? given["fileName"],
  };
}

/** An error's message and name are not among what a copy takes along. */
function fieldsOf(error: object): Loose {
  const { message, stack, name } = error as Loose;
  return { ...error, message, stack, name };
}

function shortFile(file: string): string {
  return file.length <= LONGEST_FILE ? file : `${file.slice(0, LONGEST_FILE - 3)}...`;
}

/** The frames joined with "^"; a stack without end keeps its first ones and the last. */
function shortStack(stack: string): string {
  let lines = stack.split("\n").map((line) => line.replace(/^\s*(?:at\s+)?/, ""));
  if (HAS_FRAMES.test(stack)) lines = lines.slice(1); // the message
  lines = lines.filter(Boolean);
  const all = lines.length;
  let length = lines.join("^").length;
  if (length <= LONGEST_STACK) return lines.join("^");
  while (length > LONGEST_STACK && lines.length > 1) {
    const dropped = lines.splice(lines.length > 2 ? -2 : -1);
    length -= dropped.join("^").length + 1;
  }
  if (length > LONGEST_STACK) {
    const [line = ""] = lines;
    lines = [`${line.slice(0, 997)}...${line.slice(-1000)}`];
  }
  if (lines.length === all) return lines[0] ?? "";
  if (lines.length === 1) return `${lines[0]}^...`;
  return [...lines.slice(0, -1), "...", lines.at(-1)].join("^");
}

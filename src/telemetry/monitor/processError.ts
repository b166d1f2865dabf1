import { textOf } from "#common/text.ts";

type Loose = Record<string, unknown>;

/** `at load (http://localhost/a.js:3:14)`, with or without the name. */
const FIRST_FRAME = /at\s+(?:.*?\()?(.+?):(\d+):(\d+)\)?/;

/** The fields of an "error" record: from an error, an event that tells of one, or a bare text. */
export function processError(error: unknown): Loose {
  try {
    const found = plainError(error);
    const { error: inner } = found as { error?: Loose };
    const message = found["message"] ?? found["msg"] ?? "";
    const stack = inner?.["stack"] ?? found["stack"];
    const [stack1, stack2, stack3] = thirds(typeof stack === "string" ? stack : "");
    const named = /Uncaught\s+([^:]+):/.exec(textOf(message))?.[1];
    return {
      msg: message,
      lineno: found["lineno"],
      colno: found["colno"],
      file: found["filename"] ?? found["file"] ?? "",
      stack,
      stack1,
      stack2,
      stack3,
      errType: found["errType"] ?? named ?? found["error_type"] ?? found["name"] ?? "",
      errCode: found["errCode"] ?? found["error_code"],
    };
  } catch {
    return {};
  }
}

function plainError(error: unknown): Loose {
  if (typeof error === "string") return { message: error };
  const given = (error ?? {}) as Loose;
  return "reason" in given || given["type"] === "unhandledrejection" ? rejected(given) : given;
}

function rejected(event: Loose): Loose {
  const error_type = (event.constructor as { name?: string } | undefined)?.name;
  const reason = event["reason"] as Loose | undefined;
  if (typeof reason !== "object" || reason === null)
    return { message: typeof event["message"] === "string" ? event["message"] : "", error_type };
  const frame = FIRST_FRAME.exec(textOf(reason["stack"]));
  const isPlaced = typeof reason["column"] === "number";
  return {
    message: reason["message"],
    lineno: isPlaced ? reason["line"] : frame?.[2],
    colno: isPlaced ? reason["column"] : frame?.[3],
    filename: reason["sourceURL"] ?? frame?.[1],
    stack: reason["stack"],
    error_type,
  };
}

/** The service keeps a long stack in three fields. */
function thirds(stack: string): [string, string, string] {
  const third = Math.ceil(stack.length / 3);
  return [stack.slice(0, third), stack.slice(third, 2 * third), stack.slice(2 * third)];
}

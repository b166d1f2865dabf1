import { isPlainObject } from "lodash-es";

import { type JsErrorRecord, normalizeJsError } from "#telemetry/tracker/jsErrorRecord.ts";
import type { OqtCore } from "#telemetry/tracker/oqtCore.ts";

/** A message that is told apart: the whole text, what finds it, or who judges it. */
export type IgnoreRule =
  | string
  | RegExp
  | ((message: string, error: JsErrorRecord, notice: unknown) => unknown);

export interface JsErrorOptions {
  disable_error?: boolean;
  disable_unhandled_rejection?: boolean;
  ignoreList?: readonly IgnoreRule[];
}

type Handler = (error: unknown, ...extra: unknown[]) => void;

/** Where errors nobody caught are heard of: in a page, or in a process without one. */
const surroundings = globalThis as {
  document?: unknown;
  addEventListener?: (kind: string, handler: Handler) => void;
  process?: { on?: (kind: string, handler: Handler) => void };
};

/** Makes "js_error" records of script errors, its own hooks' and those handed to `sendError`. */
export function JsErrorPlugin(core: OqtCore, given: JsErrorOptions = {}) {
  const options: JsErrorOptions = {
    ...(core.getConfig("plugin_jserror") as JsErrorOptions | undefined),
    ...given,
  };
  const handleJsError: Handler = (error, ...extra) => {
    try {
      const found = normalizeJsError(error, ...extra);
      if (!found || isIgnored(options.ignoreList ?? [], found, error, extra)) return;
      const { message, filename: url, ...rest } = found;
      const { lineno, colno, stack, error_type, error_code } = rest;
      core.log("js_error", {
        message: message ?? "",
        url,
        lineno,
        colno,
        stack,
        error_type,
        error_code,
      });
    } catch {
      // telling of an error must not make the next one
    }
  };

  const { document, process } = surroundings;
  const hear = document
    ? surroundings.addEventListener?.bind(globalThis)
    : process?.on?.bind(process);
  const [error, rejection] = document
    ? ["error", "unhandledrejection"]
    : ["uncaughtException", "unhandledRejection"];
  if (!options.disable_error) hear?.(error, (notice) => handleJsError(notice));
  if (!options.disable_unhandled_rejection) hear?.(rejection, (notice) => handleJsError(notice));
  return { sendError: handleJsError };
}

function isIgnored(
  rules: readonly IgnoreRule[],
  found: JsErrorRecord,
  notice: unknown,
  extra: readonly unknown[],
): boolean {
  const message = typeof found.message === "string" ? found.message : "";
  return rules.some((rule) => {
    if (typeof rule === "string") return rule === message;
    if (rule instanceof RegExp) return message.search(rule) >= 0;
    try {
      const source = isPlainObject(notice) || typeof notice === "object" ? notice : extra;
      return rule(message, found, source) === true;
    } catch {
      return false;
    }
  });
}

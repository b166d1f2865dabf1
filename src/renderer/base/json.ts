import { rendererLogger } from "#renderer/base/rendererLogger.ts";

/** The parsed value; nothing for an empty text or for one that is no JSON. */
export function safeJsonParse(text: string | null | undefined): unknown {
  if (!text) return undefined;
  try {
    return JSON.parse(text);
  } catch (error) {
    rendererLogger.error("safeJsonParse fail", error);
    return undefined;
  }
}

export function isValidJson(value: unknown): value is string {
  if (typeof value !== "string") return false;
  try {
    JSON.parse(value);
    return true;
  } catch (error) {
    rendererLogger.info("isValidJson fail", error);
    return false;
  }
}

/** A game's way into the live. */
const SECRETS: ReadonlySet<string> = new Set(["token", "command"]);

/** Logs are handed on. */
export const textForLog = (value: unknown): string =>
  JSON.stringify(value, (name, field: unknown) => (SECRETS.has(name) ? undefined : field)) ?? "";

import { rendererLogger } from "#renderer/base/rendererLogger.ts";

/** The name in a tip's words where the service says no other. */
const PLACE_HOLDER = "{PLACE_HOLDER}";

/** A tip's words with the names of what it is about, one for each placeholder in turn. */
export function withNames(words = "", names: readonly string[] = [], regex = ""): string {
  const left = [...names];
  return words.replaceAll(placeholder(regex), () => left.shift() ?? "");
}

function placeholder(regex: string): RegExp | string {
  if (!regex) return PLACE_HOLDER;
  try {
    return new RegExp(regex, "g");
  } catch (error) {
    rendererLogger.info("[exception-detect]placeholder", regex, error);
    return PLACE_HOLDER;
  }
}

import { type AbilityResult, StatusCode } from "#gateway/client/ability/statusCode.ts";

/** One answered call that came with the request: `ability.api`, its parameters, its result. */
type Entry = [name: string, params: object | undefined, result: AbilityResult | undefined];

/** What the runtime gives a page's script besides itself. */
interface RuntimeExtension {
  vgateEvent?: { httpInfo?: { headers?: Record<string, string> } };
  logger?: { error(text: string): void };
}

interface RuntimeGlobals {
  __tunnelix__?: object;
  __tunnelix_extend__?: RuntimeExtension;
}

let entries: Entry[] | undefined;

/**
 * Where a page's script runs in the maker's server-side runtime, the app's answers have come with the
 * request. Nothing anywhere else.
 */
export function serverData():
  | { call(ability: string, api: string, params: object): AbilityResult }
  | undefined {
  const { __tunnelix__: runtime, __tunnelix_extend__: extension } = globalThis as RuntimeGlobals;
  if (!runtime) return undefined;
  entries ??= read(extension ?? {});
  const known = entries ?? [];
  return {
    call(ability, api, params) {
      if (ability === "ability" && api === "available") {
        const asked = params as { ability: string; api: string };
        const found = known.some(([name]) => name === `${asked.ability}.${asked.api}`);
        return {
          statusCode: found ? StatusCode.Success : StatusCode.ServerAPINotFound,
          type: "YES",
        };
      }
      const text = JSON.stringify(params);
      const entry = known.find(
        ([name, given]) => name === `${ability}.${api}` && JSON.stringify(given ?? {}) === text,
      );
      return entry?.[2] ?? { statusCode: StatusCode.ServerDataNotFound, type: "result" };
    },
  };
}

function read({ vgateEvent, logger }: RuntimeExtension): Entry[] | undefined {
  try {
    const header = vgateEvent?.httpInfo?.headers?.["api-context"] ?? "";
    return JSON.parse(decodeURIComponent(header)) as Entry[];
  } catch (error) {
    logger?.error(`getInfo err: ${JSON.stringify(error)}`);
    return undefined;
  }
}

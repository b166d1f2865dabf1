import { type AbilityResult, StatusCode } from "#gateway/client/ability/statusCode.ts";

/** One answered call that came with the request: `ability.api`, its parameters, its result. */
type Entry = [name: string, params: object | undefined, result: AbilityResult | undefined];

interface Runtime {
  data?: { vgateEvent?: { httpInfo?: { headers?: Record<string, string> } } };
  logger?: { error(text: string): void };
}

let entries: Entry[] | undefined;

/**
 * Where a page's script runs in the maker's server-side runtime, the app's answers have come with the
 * request. Nothing anywhere else.
 */
export function serverData():
  | { call(ability: string, api: string, params: object): AbilityResult }
  | undefined {
  const { __tunnelix__: runtime } = globalThis as { __tunnelix__?: Runtime };
  if (!runtime) return undefined;
  entries ??= read(runtime);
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

function read({ data, logger }: Runtime): Entry[] | undefined {
  try {
    const header = data?.vgateEvent?.httpInfo?.headers?.["api-context"] ?? "";
    return JSON.parse(decodeURIComponent(header)) as Entry[];
  } catch (error) {
    logger?.error(`getInfo err: ${JSON.stringify(error)}`);
    return undefined;
  }
}

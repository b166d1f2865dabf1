import type { LinkableHost } from "#gateway/protocol/calls/linkMic.ts";
import { safeJsonParse } from "#renderer/base/json.ts";

/** A host as he can be chosen. */
export type ListedHost = LinkableHost & { readonly pushUserId?: string };

interface Streams {
  unitHotStreamInfoList?: readonly {
    subUnitHotStreamInfoList?: readonly { subStreamStatus?: unknown; subUnitQvrtIdStr?: string }[];
  }[];
}

/** A host who sends from several devices is called at the last one that sends. */
export function applyHotStreamPushUserId(
  hosts: readonly LinkableHost[] | undefined,
): readonly ListedHost[] {
  return (hosts ?? []).map((host) => {
    if (!host.moreHotStreamUrl) return host;
    const streams = safeJsonParse(host.moreHotStreamUrl) as Streams | undefined;
    const sending = (streams?.unitHotStreamInfoList ?? [])
      .flatMap((unit) => unit.subUnitHotStreamInfoList ?? [])
      .findLast(({ subStreamStatus }) => subStreamStatus);
    return sending?.subUnitQvrtIdStr ? { ...host, pushUserId: sending.subUnitQvrtIdStr } : host;
  });
}

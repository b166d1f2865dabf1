import { isEqual, throttle } from "lodash-es";
import { compareShallow, reaction } from "mobx";
import { useEffect, useState } from "react";

import { MediaPlayState } from "#common/media.ts";
import { shell } from "#platform/desktop/page/shell.ts";
import { MediaChannel, type MissingFiles } from "#platform/media/protocol.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { programme, running } from "#streaming/sdk/programme.ts";

/** Changes come in swarms: the disk is asked once for all of them. */
const SWARM = 200;

/** Uuids of the sources whose files are gone, found anew after changes. The list never waits for the disk. */
export function useMissingFiles(): ReadonlySet<string> {
  const [missing, setMissing] = useState<ReadonlySet<string>>(new Set());
  useEffect(() => {
    let isShown = true;
    const look = async () => {
      const scenes = (await shell.call(MediaChannel.OPERATION, "missingFiles")) as MissingFiles[];
      const found = new Set(scenes.flatMap(({ sources }) => sources.map(({ uuid }) => uuid)));
      if (isShown) setMissing((before) => (isEqual(before, found) ? before : found));
    };
    const end = reaction(
      // a film may lose its file while it plays
      () => [
        ...Object.values(programme().sources).map(({ settings }) => settings),
        ...Object.entries(running().sources).flatMap(([uuid, { media }]) =>
          media === MediaPlayState.ERROR ? uuid : [],
        ),
      ],
      // not the reaction's own delay: a lost film that is played has failed again by then, and nothing seems changed
      throttle(() => {
        look().catch((error: unknown) => rendererLogger.error("[missingFiles]", error));
      }, SWARM),
      { fireImmediately: true, equals: compareShallow },
    );
    return () => {
      isShown = false;
      end();
    };
  }, []);
  return missing;
}

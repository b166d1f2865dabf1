import { IpcChannel } from "#common/ipcChannel.ts";
import type { Material } from "#gateway/protocol/calls/liveRoom.ts";
import { missingAssets } from "#renderer/base/assetFiles.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import {
  queryMaterialGroup,
  queryMaterialTemplate,
  queryWholeMakeup,
} from "#renderer/remote/materialLibrary.ts";

type Query = () => Promise<readonly Material[]>;

const group =
  (...wish: Parameters<typeof queryMaterialGroup>): Query =>
  async () =>
    (await queryMaterialGroup(...wish)).flatMap(({ materialList }) => materialList);

/** By their names in the log: beauty, make-up as a whole and by parts, effects, interaction. */
const libraries: Readonly<Record<string, Query>> = {
  getMeiyanMaterialCategory: group("318007", {
    type: "21",
    bizScene: "orvlive",
    isWanted: ({ categoryId }) => categoryId === "1404033",
  }),
  getMeizhuangCategory: queryWholeMakeup,
  getCustomMeizhuangCategory: group("324001"),
  getEffectMaterialCategory: group("322003"),
  getInteractMaterialCategory: () => queryMaterialTemplate("28002", "1000"),
};

/** Has main fetch what the camera's windows will offer, so that it is there when it is chosen. */
export async function prefetchMaterialLists(): Promise<void> {
  // one after the other: all lists at once would hold up the page, which may be on the air
  for (const [name, query] of Object.entries(libraries))
    await download(query).catch((error: unknown) =>
      rendererLogger.info(`[streaming]${name} fail`, error),
    );
}

async function download(query: Query): Promise<void> {
  const url = await missingAssets((await query()).map(({ resourceUrl }) => resourceUrl));
  if (url.length > 0) tellMain(IpcChannel.START_DOWNLOAD_FILE, { url });
}

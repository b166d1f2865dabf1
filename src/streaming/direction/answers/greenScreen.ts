import { IpcChannel } from "#common/ipcChannel.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isSameString, textOf } from "#common/text.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { tellWindow } from "#renderer/base/otherWindows.ts";
import { localStore } from "#renderer/base/stores.ts";
import { recordChromaApplySource } from "#renderer/base/usageRecords.ts";
import { sendFilterConfigUpdate } from "#streaming/direction/editors/editAnswers.ts";
import { greenScreenAiAdjust } from "#streaming/direction/greenScreen/greenAdjust.ts";
import {
  addGreenBackground,
  changeKeying,
  getGreenScreenWindowData,
  prefixOf,
  raiseKeying,
  setGreenScreenConfig,
  tellOfHiddenBackground,
} from "#streaming/direction/greenScreen/greenScreen.ts";
import { type Asker, answersTo } from "#streaming/state/answers.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { sourceOf } from "#streaming/state/sourceOf.ts";
import { assistant } from "#windows/assistant.ts";
import { greenAdjustment, greenChanges, greenNews } from "#windows/messages/green.ts";
import { sourceEdit } from "#windows/sourceEdit.ts";

const spoken = { says: greenChanges, hears: greenNews } as const;

/** The engine takes new settings over a moment later. */
const TOLD_AFTER = 200;
/** By then the cloth has been looked at. */
const ADJUSTED_AFTER = 3000;

/** What each signal of an editor sets; names that every kind of cloth has of its own are marked. */
const signals: Readonly<Record<string, readonly [setting: string, ofCloth: boolean]>> = {
  setCommonMaskModel: ["commonMaskModel", false],
  setChromaKeyParam: ["similarity", true],
  setSmoothnessParam: ["smoothness", true],
  setSpillParam: ["spill", true],
  setCorrosionintensityParam: ["corrosionintensity", true],
  setYellowProtectParam: ["yellow_protect", true],
  setDeshadowParam: ["deshadow", true],
};

/** Green screens, their backgrounds and the regions that they leave alone, as windows change them. */
export const greenScreenAnswers = answersTo(spoken, {
  says: {
    [IpcChannel.EVENT_GREEN_BG]({ id = "", url = "", type = "" }) {
      recordChromaApplySource({ id, url, type });
      if (addGreenBackground({ id, url }))
        tellOfHiddenBackground(rootStore().streaming.getTopVisibleCamera());
    },
    [IpcChannel.EVENT_GREEN_ENABLE]({ sourceId, status }, editor) {
      // a change of scene says "close" to no camera
      const camera = sourceId ? sourceOf({ sourceId }) : undefined;
      if (!camera) return;
      changeKeying(camera, { is_open: status === "open" });
      sendFilterConfigUpdate(camera, editor.id);
    },
    [IpcChannel.EVENT_GREEN_SETTING]({ sourceId, signal, data, screenType = 0 }, editor) {
      const camera = sourceOf({ sourceId });
      if (!camera) return;
      const [setting, isOfCloth] = signals[signal] ?? [];
      if (signal === "setAll") {
        setGreenScreenConfig(data, camera);
        tell(sourceId, editor);
      } else if (setting)
        changeKeying(camera, {
          [(isOfCloth ? prefixOf(screenType) : "") + setting]: data["param"],
        });
      sendFilterConfigUpdate(camera, editor.id);
    },
    [IpcChannel.EVENT_GREEN_COLOR]({ sourceId, newSetting }, editor) {
      const settings = typeof newSetting === "string" ? safeJsonParse(newSetting) : newSetting;
      changeKeying(sourceOf({ sourceId }), (settings ?? {}) as Readonly<Record<string, unknown>>);
      setTimeout(() => tell(sourceId, editor), TOLD_AFTER);
    },
    [IpcChannel.EVENT_GREEN_SETTING_ADJUST]({ sourceId }, editor) {
      const camera = sourceOf({ sourceId });
      if (!camera) return;
      raiseKeying(camera, "auto_adjust");
      setTimeout(() => tell(sourceId, editor), ADJUSTED_AFTER);
    },
    [IpcChannel.EVENT_GREEN_ZONE]({ sourceId, isOpenUnmask, unmaskRegions = [], ...edges }) {
      const camera = sourceOf({ sourceId });
      if (!camera) return;
      const zone = Object.entries(edges).map(([name, value]) => [
        name
          .replace("uneffective", "unmask_region_")
          .replace("effective", "mask_region_")
          .toLowerCase(),
        value,
      ]);
      changeKeying(camera, {
        ...Object.fromEntries(zone),
        unmask_regions: JSON.stringify(unmaskRegions),
        ...(isOpenUnmask !== undefined && { is_open_unmask: isOpenUnmask }),
      });
      setTimeout(() => {
        const told = { ...getGreenScreenWindowData(camera), sourceId };
        tellWindow(sourceEdit, IpcChannel.EVENT_GREEN_WINDOW_MOUNTED, told);
      }, TOLD_AFTER);
    },
    [IpcChannel.EVENT_GREEN_WINDOW_MOUNTED]: ({ sourceId }, editor) => tell(sourceId, editor),
    [IpcChannel.EVENT_MATTING_GET_LIVE_IMAGE]({ sourceId }) {
      const camera = sourceOf({ sourceId });
      if (camera) raiseKeying(camera, "camera_snapshot");
    },
  },
});

/** The service adjusts the camera that an editor shows; the assistant means the one in front. */
export const greenAdjustments = answersTo(greenAdjustment, {
  says: { GREEN_AI_ADJUST: ([sourceId]) => void adjust(textOf(sourceId)) },
});

async function adjust(sourceId: string): Promise<void> {
  const camera = sourceId ? sourceOf({ sourceId }) : rootStore().streaming.getTopVisibleCamera();
  const id = camera?.id ?? sourceId;
  showLoading(id, true);
  const answer = await greenScreenAiAdjust(camera);
  showLoading(id, false);
  if (sourceId)
    tellWindow(sourceEdit, "GREEN_AI_ADJUST_CALLBACK", [answer], { openedWith: { sourceId } });
  else tellWindow(assistant, "GREEN_AI_ADJUST_CALLBACK", [answer]);
}

/** Editors of these sources show that they wait. */
function showLoading(sourceId: string, isLoading: boolean): void {
  const key = StoreKey.GRENN_SCREEN_LOADING_SOURCE;
  const others = (localStore.get<readonly unknown[]>(key) ?? []).filter(
    (id) => !isSameString(id, sourceId),
  );
  localStore.set(key, isLoading ? [...others, sourceId] : others);
}

function tell(sourceId: string, editor: Asker<typeof spoken>): void {
  const camera = sourceOf({ sourceId });
  const greenData = camera && getGreenScreenWindowData(camera);
  if (!greenData) return;
  sendFilterConfigUpdate(camera, editor.id);
  editor.tell(IpcChannel.EVENT_GREEN_WINDOW_MOUNTED, greenData);
}

import { IpcChannel } from "#common/ipcChannel.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isSameString, textOf } from "#common/text.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { tellWindow } from "#renderer/base/otherWindows.ts";
import { localStore } from "#renderer/base/stores.ts";
import { recordChromaApplySource } from "#renderer/base/usageRecords.ts";
import { meantCamera } from "#streaming/direction/cameras/meantCamera.ts";
import { greenScreenAiAdjust } from "#streaming/direction/greenScreen/greenAdjust.ts";
import {
  addGreenBackground,
  changeKeying,
  prefixOf,
  raiseKeying,
  setGreenScreenConfig,
  tellOfHiddenBackground,
} from "#streaming/direction/greenScreen/greenScreen.ts";
import { answersTo } from "#streaming/state/answers.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { sourceOf } from "#streaming/state/sourceOf.ts";
import { assistant } from "#windows/assistant.ts";
import { greenAdjustment, greenChanges } from "#windows/messages/green.ts";
import { sourceEdit } from "#windows/sourceEdit.ts";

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
export const greenScreenAnswers = answersTo(
  { says: greenChanges },
  {
    says: {
      [IpcChannel.EVENT_GREEN_BG]({ id = "", url = "", type = "" }) {
        recordChromaApplySource({ id, url, type });
        if (addGreenBackground({ id, url }))
          tellOfHiddenBackground(rootStore().streaming.getTopVisibleCamera());
      },
      [IpcChannel.EVENT_GREEN_ENABLE]({ sourceId, status }) {
        // a change of scene says "close" to no camera
        const camera = sourceId ? sourceOf({ sourceId }) : undefined;
        if (!camera) return;
        changeKeying(camera, { is_open: status === "open" });
      },
      [IpcChannel.EVENT_GREEN_SETTING]({ sourceId, signal, data, screenType = 0 }) {
        const camera = sourceOf({ sourceId });
        if (!camera) return;
        const [setting, isOfCloth] = signals[signal] ?? [];
        if (signal === "setAll") setGreenScreenConfig(data, camera);
        else if (setting)
          changeKeying(camera, {
            [(isOfCloth ? prefixOf(screenType) : "") + setting]: data["param"],
          });
      },
      [IpcChannel.EVENT_GREEN_COLOR]({ sourceId, newSetting }) {
        const settings = typeof newSetting === "string" ? safeJsonParse(newSetting) : newSetting;
        changeKeying(sourceOf({ sourceId }), (settings ?? {}) as Readonly<Record<string, unknown>>);
      },
      [IpcChannel.EVENT_GREEN_SETTING_ADJUST]({ sourceId }) {
        const camera = sourceOf({ sourceId });
        if (camera) raiseKeying(camera, "auto_adjust");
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
      },
      [IpcChannel.EVENT_MATTING_GET_LIVE_IMAGE]({ sourceId }) {
        const camera = sourceOf({ sourceId });
        if (camera) raiseKeying(camera, "camera_snapshot");
      },
    },
    meanwhile: { [IpcChannel.EVENT_MATTING_GET_LIVE_IMAGE]: "done" },
  },
);

/** The service adjusts the camera that an editor shows; the assistant the one that the host means. */
export const greenAdjustments = answersTo(greenAdjustment, {
  says: { GREEN_AI_ADJUST: ([sourceId]) => void adjust(textOf(sourceId)) },
  meanwhile: { GREEN_AI_ADJUST: "kept" },
});

async function adjust(sourceId: string): Promise<void> {
  const camera = sourceId ? sourceOf({ sourceId }) : meantCamera();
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
  const others = (localStore.get(key) ?? []).filter((id) => !isSameString(id, sourceId));
  localStore.set(key, isLoading ? [...others, sourceId] : others);
}

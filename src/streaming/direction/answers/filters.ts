import { isEqual } from "lodash-es";

import {
  FilterListAction,
  BEAUTY_FILTER,
  CLUT_FILTER,
  LUT_FILTER,
  PUHUI_FILTER,
} from "#common/filters.ts";
import { IpcChannel } from "#common/ipcChannel.ts";
import { OrderMove } from "#common/sceneEditing.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { Fields } from "#common/text.ts";
import { isCameraType } from "#renderer/base/sourceKinds.ts";
import { localStore } from "#renderer/base/stores.ts";
import { beautyDefaults } from "#streaming/direction/cameras/beautyDefaults.ts";
import {
  type FilterEditor,
  sendFilterConfigUpdate,
  sendFilterSettingUpdate,
} from "#streaming/direction/editors/editAnswers.ts";
import type { Filter } from "#streaming/sdk/models/filter.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import { answersTo } from "#streaming/state/answers.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";
import { sourceOf } from "#streaming/state/sourceOf.ts";
import { filterEditor } from "#windows/filterEditor.ts";
import { filterChanges, filterNews, type FilterRecord } from "#windows/messages/filters.ts";
import { roomStatus } from "#windows/roomStatus.ts";

/** The filters of a source, as all windows change them that may. */
export const filterAnswers = answersTo(
  { says: filterChanges, hears: filterNews },
  {
    says: {
      [IpcChannel.EVENT_FILTER_ACTION]({ sourceId, filter: wanted, action, needCallback }, editor) {
        const source = sourceOf({ sourceId });
        const filter = source?.filters.find(({ name }) => name === wanted.name);
        if (!source || !filter) return;
        actions[action]?.({ source, filter, wanted, needCallback, editor });
        if (isCameraType(source.type)) sendFilterConfigUpdate(source, editor.id);
      },
      [IpcChannel.EVENT_UPDATE_SOURCE_FILTERS_SETTING]({ sourceId }, editor) {
        const filters = sourceOf({ sourceId })?.filters.map((filter) => filter.toJs());
        editor.tell(IpcChannel.EVENT_UPDATE_SOURCE_FILTERS_SETTING, { filters, sourceId });
      },
    },
  },
);

export const newFilters = answersTo(filterEditor, {
  says: {
    [IpcChannel.EVENT_CREATE_FILTER]({ sourceId, type, name }, editor) {
      const source = sourceOf({ sourceId });
      // filters are found by their names: two of one name could not be told apart
      if (!source || source.filters.some((filter) => filter.name === name)) return;
      const filter = source.createFilter(type, name);
      if (type === LUT_FILTER && localStore.isOn(StoreKey.NO_FILTER_ON_PRODUCT))
        filter.SetVisible(false);
      editor.tell(IpcChannel.EVENT_INIT_FILTER_INSTANCE, { sourceId, filter: filter.toJs() });
    },
  },
});

export const cheaperFilters = answersTo(roomStatus, {
  says: {
    /** The machine is short of power: the costly effects go from all cameras. */
    [IpcChannel.EVENT_PERFORMANCE_CONTROL]({ action, setting }) {
      if (action !== "closeMeizhuang" && action !== "closeBlurAI") return;
      const scene = rootStore().streaming.streamSdk?.getCurrentScene();
      const sources = scene?.getSourceListFlat() ?? [];
      for (const camera of sources.filter(({ type }) => isCameraType(type))) {
        camera.filters
          .find(({ type }) => type === BEAUTY_FILTER)
          ?.SetSettings(JSON.stringify(setting));
        sendFilterConfigUpdate(camera);
      }
      if (action === "closeBlurAI") localStore.set(StoreKey.CAMERA_SETTING_BLURALPHATYPE, 0);
    },
  },
});

interface FilterRequest {
  source: Source;
  filter: Filter;
  /** The filter as the editor wants it. */
  wanted: Partial<FilterRecord>;
  /** The editor wants to hear how the filter is then. */
  needCallback: boolean | undefined;
  editor: FilterEditor;
}

const actions: Partial<Record<number, (request: FilterRequest) => void>> = {
  [FilterListAction.UPDATE]: update,
  [FilterListAction.DELETE]: ({ source, filter }) => source.removeFilter(filter.name),
  [FilterListAction.TOGGLE_VISIBLE]({ filter, wanted }) {
    const { visible = false } = wanted;
    filter.SetVisible(visible);
    const page = "page_ovlive_puhui_filter";
    if (filter.type === PUHUI_FILTER)
      rootStore().streaming.streamSdk?.sendStreamActionLog(page, page, { checked: visible });
  },
  [FilterListAction.MOVE_UP]: ({ filter }) => filter.MoveOrder(OrderMove.ORDER_MOVE_UP),
  [FilterListAction.MOVE_DOWN]: ({ filter }) => filter.MoveOrder(OrderMove.ORDER_MOVE_DOWN),
};

/** Milliseconds in which the beauty filter puts itself back. */
const RESET_TIME = 900;

function update({ filter, wanted, needCallback, editor }: FilterRequest): void {
  const { setting = {} } = wanted;
  reportChange(filter, setting);
  filter.SetSettings(JSON.stringify(setting));
  if (!needCallback) return;
  sendFilterSettingUpdate(editor, filter);
  const isReset = (...names: string[]) => names.some((name) => Object.hasOwn(setting, name));
  const face = isReset("resetPyxoBeautyCount", "isOpenFaceShape.isResetFaceShape");
  const body = isReset("resetBeautyBodyCount", "isOpenBeautyBody.isResetBeautyBody");
  if (filter.type !== BEAUTY_FILTER || !(face || body)) return;
  const { meiyanShape, meitiShape } = beautyDefaults();
  const defaults = { ...(face && meiyanShape), ...(body && meitiShape) };
  setTimeout(() => filter.SetSettings(JSON.stringify(defaults)), RESET_TIME);
}

const reported: Readonly<Record<string, string>> = {
  [CLUT_FILTER]: "clut",
  [BEAUTY_FILTER]: "pyxo",
  [PUHUI_FILTER]: "puhui",
};

/** Which of these filters' settings hosts use. */
function reportChange(filter: Filter, setting: Fields): void {
  const name = reported[filter.type];
  if (!name) return;
  const before = filter.settings;
  const changed = Object.entries(setting).filter(([key, value]) => !isEqual(before[key], value));
  rootStore().streaming.streamSdk?.sendStreamActionLog(
    `ovlive_update_${name}_filter`,
    `page_ovlive_${name}_filter`,
    Object.fromEntries(changed),
  );
}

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
import { isCameraType } from "#common/sourceKinds.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { Fields } from "#common/text.ts";
import { localStore } from "#renderer/base/stores.ts";
import { beautyDefaults } from "#streaming/direction/cameras/beautyDefaults.ts";
import type { Filter } from "#streaming/sdk/models/filter.ts";
import type { Source } from "#streaming/sdk/models/source.ts";
import { type Asker, answersTo } from "#streaming/state/answers.ts";
import { sourceOf } from "#streaming/state/sourceOf.ts";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import { filterEditor } from "#windows/filterEditor.ts";
import { filterChanges, filterAnswer, type FilterRecord } from "#windows/messages/filters.ts";
import { roomStatus } from "#windows/roomStatus.ts";

/** The filters of a source, as all windows change them that may. */
export const filterAnswers = answersTo(
  { says: filterChanges, hears: filterAnswer },
  {
    says: {
      [IpcChannel.EVENT_FILTER_ACTION]({ sourceId, filter: wanted, action, ...how }, editor) {
        const source = sourceOf({ sourceId });
        const filter = source?.filters.find(({ name }) => name === wanted.name);
        if (!source || !filter) return;
        if (how.isMeanwhile) filter.changeMeanwhile(wanted.setting ?? {}, { page: editor.id });
        else actions[action]?.({ source, filter, wanted, needCallback: how.needCallback, editor });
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
      const scene = startedEngine().getCurrentScene();
      const sources = scene?.getSourceListFlat() ?? [];
      for (const camera of sources.filter(({ type }) => isCameraType(type)))
        camera.filterOf(BEAUTY_FILTER)?.adopt(setting);
      if (action === "closeBlurAI") localStore.set(StoreKey.CAMERA_SETTING_BLURALPHATYPE, 0);
    },
  },
});

/** A window that changes filters. */
type FilterEditor = Asker<{ hears: typeof filterAnswer }>;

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
      startedEngine().sendStreamActionLog(page, page, { checked: visible });
  },
  [FilterListAction.MOVE_UP]: ({ filter }) => filter.MoveOrder(OrderMove.ORDER_MOVE_UP),
  [FilterListAction.MOVE_DOWN]: ({ filter }) => filter.MoveOrder(OrderMove.ORDER_MOVE_DOWN),
};

/** Milliseconds in which the beauty filter puts itself back. */
const RESET_TIME = 900;

function update({ filter, wanted, needCallback, editor }: FilterRequest): void {
  const { setting = {} } = wanted;
  reportChange(filter, setting);
  filter.adopt(setting);
  if (!needCallback) return;
  sendFilterSettingUpdate(editor, filter);
  const isReset = (...names: string[]) => names.some((name) => Object.hasOwn(setting, name));
  const face = isReset("resetPyxoBeautyCount", "isOpenFaceShape.isResetFaceShape");
  const body = isReset("resetBeautyBodyCount", "isOpenBeautyBody.isResetBeautyBody");
  if (filter.type !== BEAUTY_FILTER || !(face || body)) return;
  const { meiyanShape, meitiShape } = beautyDefaults();
  const defaults = { ...(face && meiyanShape), ...(body && meitiShape) };
  setTimeout(() => filter.adopt(defaults), RESET_TIME);
}

/** The engine needs a moment to take new settings over. */
const FILTER_AFTER = 1000;

function sendFilterSettingUpdate(editor: FilterEditor, filter: Filter): void {
  setTimeout(() => {
    editor.tell(IpcChannel.EVENT_UPDATE_FILTER_SETTING, {
      filterId: filter.id,
      newSetting: filter.GetSettings(),
      newProperty: filter.GetProperty(),
    });
  }, FILTER_AFTER);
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
  const before: Fields = filter.settings;
  const changed = Object.entries(setting).filter(([key, value]) => !isEqual(before[key], value));
  startedEngine().sendStreamActionLog(
    `ovlive_update_${name}_filter`,
    `page_ovlive_${name}_filter`,
    Object.fromEntries(changed),
  );
}

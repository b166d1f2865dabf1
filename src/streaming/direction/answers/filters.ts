import { isEqual } from "lodash-es";

import { FilterListAction } from "#common/filters/filterListAction.ts";
import {
  BEAUTY_FILTER,
  CLUT_FILTER,
  LUT_FILTER,
  PUHUI_FILTER,
} from "#common/filters/filterTypes.ts";
import { OrderMove } from "#common/sources/orderMove.ts";
import { StoreKey } from "#common/stores/storeKey.ts";
import { isSameString, textOf } from "#common/text/textForm.ts";
import { IpcChannel } from "#common/windows/ipcChannel.ts";
import type { Filter } from "#engine/models/filter.ts";
import type { Source } from "#engine/models/source.ts";
import { isCameraType } from "#renderer/base/sourceKinds.ts";
import { localStore } from "#renderer/base/stores.ts";
import { beautyDefaults } from "#streaming/direction/beautyDefaults.ts";
import {
  sendFilterConfigUpdate,
  sendFilterSettingUpdate,
} from "#streaming/direction/editAnswers.ts";
import { sendPureStreamScene } from "#streaming/direction/pureStream.ts";
import {
  answer,
  type ChildMessage,
  type Fields,
  fieldsOf,
  type Handlers,
  sourceOf,
} from "#streaming/state/childMessage.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

/** The filters of a source, as its editors change them. */
export const filterChanges: Handlers = {
  [IpcChannel.EVENT_FILTER_ACTION](fields, message) {
    const source = sourceOf(fields);
    const wanted = fieldsOf(fields["filter"]);
    const filter = source?.filters.find(({ name }) => name === wanted["name"]);
    if (!source || !filter) return;
    actions[Number(fields["action"])]?.({ source, filter, wanted, fields, message });
    if (isCameraType(source.type)) sendFilterConfigUpdate(source, message.fromId);
    sendPureStreamScene();
  },

  [IpcChannel.EVENT_CREATE_FILTER](fields, message) {
    const source = sourceOf(fields);
    if (!source) return;
    const type = textOf(fields["type"]);
    const filter = source.createFilter(type, textOf(fields["name"]));
    if (type === LUT_FILTER && localStore.isOn(StoreKey.NO_FILTER_ON_PRODUCT))
      filter.SetVisible(false);
    const payload = { sourceId: source.id, filter: filter.toJs() };
    answer(message, payload, IpcChannel.EVENT_INIT_FILTER_INSTANCE);
  },

  [IpcChannel.EVENT_UPDATE_SOURCE_FILTERS_SETTING](fields, message) {
    const filters = sourceOf(fields)?.filters.map((filter) => filter.toJs());
    answer(message, { filters, sourceId: fields["sourceId"] });
  },

  /** The machine is short of power: the costly effects go from all cameras. */
  [IpcChannel.EVENT_PERFORMANCE_CONTROL]({ action, setting }) {
    const isKnown = action === "closeMeizhuang" || action === "closeBlurAI";
    if (!isKnown || !setting) return;
    const scene = rootStore().streaming.streamSdk?.getCurrentScene();
    for (const camera of scene?.getSourceListFlat().filter(({ type }) => isCameraType(type)) ?? [])
      camera.filters
        .find(({ type }) => type === BEAUTY_FILTER)
        ?.SetSettings(JSON.stringify(setting));
    if (action === "closeBlurAI") localStore.set(StoreKey.CAMERA_SETTING_BLURALPHATYPE, 0);
  },
};

interface FilterRequest {
  source: Source;
  filter: Filter;
  /** The filter as the editor wants it. */
  wanted: Fields;
  fields: Fields;
  message: ChildMessage;
}

const actions: Partial<Record<number, (request: FilterRequest) => void>> = {
  [FilterListAction.UPDATE]: update,
  [FilterListAction.DELETE]: ({ source, filter }) => source.removeFilter(filter.name),
  [FilterListAction.TOGGLE_VISIBLE]({ filter, wanted }) {
    const visible = isSameString(wanted["visible"], true);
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

function update({ filter, wanted, fields, message }: FilterRequest): void {
  const setting = fieldsOf(wanted["setting"]);
  reportChange(filter, setting);
  filter.SetSettings(JSON.stringify(setting));
  if (!isSameString(fields["needCallback"], true)) return;
  sendFilterSettingUpdate(message, filter);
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

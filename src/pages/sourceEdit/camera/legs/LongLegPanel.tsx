/*
 * Lets the host pick a way of lengthening legs and set its strength, all stored as settings of one
 * filter. Slider moves and the choice of a way pass through SteadyChanges, which merges them and
 * hands them to the store at a limited pace. The way with segments has no slider here; it opens an
 * editor over the camera's shared picture and writes its result to the store directly, as JSON.
 * While that editor is open the filter may show the default info, and closing always writes the
 * real one back.
 */
import { Anchor } from "@mantine/core";
import { isEqual, throttle } from "lodash-es";
import { observer } from "mobx-react-lite";
import { useEffect, useState } from "react";

import { LEG_WAYS } from "#common/looks.ts";
import { PropertyType } from "#common/sources.ts";
import { isSameString, textOf } from "#common/text.ts";
import { SegmentEditor } from "#pages/sourceEdit/camera/legs/SegmentEditor.tsx";
import {
  DEFAULT_INFO,
  editorSize,
  readInfo,
  type SegmentLongLegInfo,
} from "#pages/sourceEdit/camera/legs/segments.ts";
import {
  type BodyChoice,
  type BodyEntry,
  choiceProperty,
} from "#pages/sourceEdit/camera/looks/bodyTable.ts";
import {
  isInUse,
  propertyOf,
  rangeOf,
  rounded,
  strengthOf,
  valueOf,
} from "#pages/sourceEdit/camera/looks/filterValues.ts";
import { useSourceEdit } from "#pages/sourceEdit/sourceEditStore.ts";
import { workbench } from "#pages/sourceEdit/workbench.ts";
import { readSharedFrame } from "#platform/media/client/livePictures.ts";
import type { Property } from "#platform/media/client/property.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { reportCostReduction } from "#renderer/base/reportCostReduction.ts";
import { featureSwitchStore } from "#renderer/base/stores.ts";
import { PictureChoice } from "#renderer/ui/PictureChoice.tsx";
import { SliderField } from "#renderer/ui/SliderField.tsx";
import { toast } from "#renderer/ui/toast.tsx";
import { componentTracker } from "#telemetry/componentTracker.ts";
import type { FilterRecord } from "#windows/messages/filters.ts";

import css from "#pages/sourceEdit/camera/looks/looks.module.css";

type Changes = Readonly<Record<string, unknown>>;

const INFO = "SegmentlongLegInfo";
const tracker = componentTracker("bodyShaping_longLeg");
const report = (eventId: string, fields: object = {}) => tracker.sendOther({ eventId, ...fields });

/** How legs are made longer, and how much. */
export const LongLegPanel = observer(function LongLegPanel(props: {
  filter: FilterRecord;
  entry: BodyEntry;
}) {
  const { filter, entry } = props;
  const { propertyName: item, subTypeField: field = "" } = entry.data;
  const store = useSourceEdit();
  const [hasSegments] = useState(() => featureSwitchStore.get("enableSegmentLongLeg"));
  // With the switch off, the way with segments is left out, and a filter set to it then has no
  // chosen card.
  const ways = entry.children.filter(
    ({ propertyName }) => hasSegments || propertyName !== LEG_WAYS.SEGMENTS,
  );
  const [steady] = useState(
    () => new SteadyChanges((changes) => store.onSettingChange(filter, changes)),
  );
  // The cleanup is flush itself, so a change still waiting when the panel goes away is sent and
  // not dropped.
  useEffect(() => steady.flush, [steady]);
  const apply = steady.add;

  /** The service's name of a way, and the filter's value for it, meet in a property's description. */
  const valueOfWay = ({ propertyName }: BodyChoice) => {
    // Two lookups in a row: the way's own property gives a description, and the entry of that name
    // in the field's combo list gives the value to store. Either may be missing, and the result is
    // then undefined.
    const { desc } = propertyOf(filter, choiceProperty(item, propertyName)) ?? {};
    return propertyOf(filter, field)?.combo_list?.find(({ name }) => name === desc)?.value;
  };
  const set = valueOf(filter, field);
  const chosen = ways.find((way) => {
    const value = valueOfWay(way);
    // The check for undefined keeps a way without a value from matching a setting that is missing
    // as well.
    return value !== undefined && isSameString(value, set);
  })?.propertyName;
  // Reports the way in force on mount and after each change of it, with an empty type when none
  // matches.
  useEffect(() => report("SWITCH_LONG_LEG_TYPE", { type: chosen ?? "", origin: "auto" }), [chosen]);

  // Without ways the item is itself the strength, so one slider is all there is.
  if (ways.length === 0)
    return (
      <Mapped label="强度" filter={filter} property={propertyOf(filter, item)} apply={apply} />
    );

  const choose = (name: string) => {
    const way = ways.find(({ propertyName }) => propertyName === name);
    const value = way && valueOfWay(way);
    // A way the filter has no value for cannot be applied, so nothing is written or reported.
    if (value === undefined) return;
    apply({ [field]: value });
    report("SWITCH_LONG_LEG_TYPE", { type: name, origin: "manaual" });
    if (name !== LEG_WAYS.SMART)
      reportCostReduction({
        mainType: "make",
        subType: "legShaping",
        extraInfo: JSON.stringify({ type: name }),
      });
  };
  return (
    <>
      <PictureChoice
        cards={ways.map(({ propertyName, label, image }) => ({
          key: propertyName,
          title: label ?? propertyName,
          picture: image,
          isUsed: isInUse(filter, choiceProperty(item, propertyName)),
        }))}
        chosen={chosen}
        onChoose={choose}
      />
      {chosen === LEG_WAYS.SEGMENTS && (
        <SegmentWay
          filter={filter}
          docLink={ways.find(({ propertyName }) => propertyName === chosen)?.docLink}
        />
      )}
      <div className={css.strengths}>
        {chosen && chosen !== LEG_WAYS.SEGMENTS && (
          <Mapped
            label="强度"
            filter={filter}
            property={propertyOf(filter, choiceProperty(item, chosen))}
            apply={apply}
          />
        )}
        {chosen === LEG_WAYS.MANUAL &&
          relativeProperties(filter, chosen).map((property) => (
            <Mapped
              key={property.name}
              label={property.desc}
              filter={filter}
              property={property}
              apply={apply}
            />
          ))}
      </div>
    </>
  );
});

/** What else one way has: numbers whose names go on after its own. */
function relativeProperties(filter: FilterRecord, way: string): readonly Property[] {
  // The name has to end in the way, one character of any kind and at least one word character. For
  // a way "abc", "abc.top" passes, while "abc" itself does not and so is not shown twice.
  const name = new RegExp(`${way}.\\w+$`);
  const numbers: readonly PropertyType[] = [PropertyType.INT, PropertyType.FLOAT];
  return filter.property.filter(
    (property) => numbers.includes(property.property_type) && name.test(property.name),
  );
}

/** A property shown from 0 to 100, whatever its own range is. */
const Mapped = observer(function Mapped(props: {
  label: string;
  filter: FilterRecord;
  property: Property | undefined;
  apply(changes: Changes): void;
}) {
  const { label, filter, property, apply } = props;
  const { min, max } = rangeOf(property);
  // The position within the range as a share of it. From -50 to 50, a strength of 0 gives 0.5 and
  // shows as 50. The 1 stands in for a range of no width, which would otherwise divide by zero.
  const share = (strengthOf(filter, property?.name ?? "") - min) / (max - min || 1);
  return (
    <SliderField
      label={label}
      value={Math.round(100 * share)}
      min={0}
      max={100}
      disabled={!property}
      onChange={(value) => {
        // The way back from the slider to the property's own range: 75 between -50 and 50 becomes
        // 25.
        if (property) apply({ [property.name]: rounded(min + ((max - min) * value) / 100) });
      }}
    />
  );
});

/** Hands changes on at most every 50 ms: the first at once, the last in any case, none lost. */
class SteadyChanges {
  readonly #send: (changes: Changes) => void;
  #waiting: Changes = {};
  /**
   * The waiting changes are taken and cleared before sending, so that anything added during the
   * send starts a fresh batch. With changes at 0, 10 and 20 ms, the first goes out at once and the
   * other two together at about 50 ms.
   */
  readonly #hand = throttle(() => {
    const changes = this.#waiting;
    this.#waiting = {};
    if (Object.keys(changes).length > 0) this.#send(changes);
  }, 50);

  constructor(send: (changes: Changes) => void) {
    this.#send = send;
  }

  /**
   * Arrow fields, because add and flush are handed around as bare functions and would lose their
   * this as methods.
   */
  readonly add = (changes: Changes): void => {
    // Merged by property name: different properties travel together, and of two values for the
    // same one the later wins.
    this.#waiting = { ...this.#waiting, ...changes };
    this.#hand();
  };

  readonly flush = (): void => this.#hand.flush();
}

/** "720x1280": a camera may give another picture than it was asked for. Empty when none comes soon. */
async function shapeOf(area: string): Promise<string> {
  // An empty buffer means no picture yet. Ten looks with 50 ms after each make about half a second
  // before giving up.
  for (let tries = 0; tries < 10; tries++) {
    const { width, height, buffer } = readSharedFrame(area);
    if (buffer.length > 0) return `${width}x${height}`;
    await new Promise((resolve) => {
      setTimeout(resolve, 50);
    });
  }
  return "";
}

/** Areas between lines, each with a strength of its own, drawn in an editor over the whole panel. */
const SegmentWay = observer(function SegmentWay(props: {
  filter: FilterRecord;
  docLink: string | undefined;
}) {
  const { filter, docLink } = props;
  const store = useSourceEdit();
  const { sourceId } = store.page;
  // A setting that is absent or yields no info counts as the default.
  const [info, setInfo] = useState(() => readInfo(filter.setting[INFO]) ?? DEFAULT_INFO);
  /** Under which the engine gives the camera's pictures, while the editor is open. */
  const [area, setArea] = useState("");
  const [shape, setShape] = useState("");
  const isUsual = isEqual(info, DEFAULT_INFO);

  // Asks for the shared picture, waits for its shape and only then sets the area, which is what
  // mounts the editor. If the request fails or brings no name, a warning is shown and the editor
  // stays closed.
  const open = async () => {
    try {
      const answer = await workbench.ask("SWITCH_FILTER_SHARED_MEMORY", sourceId, filter.id, true);
      const { name = "", res } = answer ?? {};
      const success = Boolean(res?.ret);
      report("SHARED_MEMORY_SWITCH", { open: true, success, name, errorMsg: res?.error_msg });
      if (!name || !success) {
        toast.warning("打开失败，请稍后重试");
        return;
      }
      // Awaited before the area is set, so that the editor starts with the right size. An empty
      // shape falls back to the resolution setting, then to 1080x1920.
      setShape(await shapeOf(name));
      setArea(name);
      // the live picture is not stretched while the host draws on it
      if (!isUsual) store.showMeanwhile(filter, { [INFO]: JSON.stringify(DEFAULT_INFO) });
      report("SEGMENT_SHOW");
    } catch (error) {
      rendererLogger.error("[handleOpenSegmentOverlay] error: ", error);
      toast.warning("打开失败，请稍后重试");
    }
  };
  // Saving passes the new info, cancelling passes nothing. The setting is written in both cases,
  // because after a cancel the info from before must replace the default shown during editing.
  const close = (saved?: SegmentLongLegInfo) => {
    const kept = saved ?? info;
    setArea("");
    store.onSettingChange(filter, { [INFO]: JSON.stringify(kept) });
    if (saved) setInfo(saved);
    report(saved ? "SEGMENT_APPLY" : "SEGMENT_CANCEL", saved && { info: JSON.stringify(saved) });
    // Switches the shared picture off again. The answer is only reported; the editor closes
    // whether or not this succeeds.
    workbench.ask("SWITCH_FILTER_SHARED_MEMORY", sourceId, filter.id, false).then(
      (answer) => {
        const { name, res } = answer ?? {};
        const facts = { success: Boolean(res?.ret), name, errorMsg: res?.error_msg };
        report("SHARED_MEMORY_SWITCH", { open: false, ...facts });
      },
      (error: unknown) => rendererLogger.error("[handleCloseSegmentOverlay] error: ", error),
    );
  };

  return (
    <div className={css.row}>
      <span className="grow label">
        {isUsual
          ? "自定义多个拉伸区域与强度"
          : "重新调整时，直播画面会恢复为未拉腿状态，请谨慎操作"}
      </span>
      <Anchor component="button" size="sm" onClick={() => void open()}>
        {isUsual ? "去设置" : "重新设置"}
      </Anchor>
      {area && (
        <SegmentEditor
          area={area}
          info={info}
          size={editorSize(shape || textOf(store.settings["resolution"]) || "1080x1920")}
          docLink={docLink}
          onClose={close}
          report={report}
        />
      )}
    </div>
  );
});

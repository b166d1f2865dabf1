/*
 * Draws the beauty panel of one camera filter: a main switch, groups of items as tabs, picture
 * cards, and for the chosen card its variants and a strength slider. Group and card are kept as
 * names in local state and looked up in a table that is built anew on each render. Switch,
 * variants and slider all change the filter through `apply`, which tells the store first and then
 * asks the templates for a later save. Resetting takes its own way: it drops the template and lets
 * the store reset the filter.
 */
import { Button, Radio, Tabs } from "@mantine/core";
import { FloppyDiskIcon } from "@phosphor-icons/react";
import { observer } from "mobx-react-lite";
import { useEffect, useState } from "react";

import { BEAUTY_FILTER } from "#common/filters.ts";
import type { BeautyItem } from "#common/looks.ts";
import { StoreKey } from "#common/storeKey.ts";
import { textOf } from "#common/text.ts";
import { beautyTable } from "#pages/sourceEdit/camera/looks/beautyTable.ts";
import { isOn, propertyOf, valueOf } from "#pages/sourceEdit/camera/looks/filterValues.ts";
import { BeautyDocBanner } from "#pages/sourceEdit/camera/looks/HelpBanner.tsx";
import { itemCards, resetOf } from "#pages/sourceEdit/camera/looks/itemCards.ts";
import { PanelCover } from "#pages/sourceEdit/camera/looks/PanelCover.tsx";
import { refuseColours } from "#pages/sourceEdit/camera/looks/refuseColours.ts";
import { Strength } from "#pages/sourceEdit/camera/looks/Strength.tsx";
import { SwitchRow } from "#pages/sourceEdit/camera/looks/SwitchRow.tsx";
import { TemplateBox } from "#pages/sourceEdit/camera/templates/TemplateBox.tsx";
import { useTemplates } from "#pages/sourceEdit/camera/templates/templatesContext.ts";
import { logged } from "#pages/sourceEdit/logged.ts";
import { useSourceEdit } from "#pages/sourceEdit/sourceEditStore.ts";
import { sendUsage } from "#renderer/base/sendUsage.ts";
import { localStore } from "#renderer/base/stores.ts";
import { Hint } from "#renderer/ui/Hint.tsx";
import { Switched } from "#renderer/ui/MainSwitch.tsx";
import { PictureChoice } from "#renderer/ui/PictureChoice.tsx";
import type { FilterRecord } from "#windows/messages/filters.ts";

import css from "#pages/sourceEdit/camera/looks/looks.module.css";

/** Beauty and face shape. */
export const BeautyTab = observer(function BeautyTab() {
  // Nothing is drawn without the filter. The split into two components means that the hooks in
  // `Beauty` can count on having one.
  const filter = useSourceEdit().filterOf(BEAUTY_FILTER);
  return filter && <Beauty filter={filter} />;
});

const Beauty = observer(function Beauty({ filter }: { filter: FilterRecord }) {
  const store = useSourceEdit();
  const templates = useTemplates();
  const table = beautyTable(store.page.meiyanInitConfig, filter);
  // The tabs stand in the order of the table's keys, and the first of them is where the panel
  // opens and where it returns after switching off.
  const groups = Object.keys(table);
  // An empty table has no first group; `group` is then an empty text, the items below fall back to
  // an empty list and no card is drawn.
  const [group = "", setGroup] = useState(groups[0]);
  const [chosen, setChosen] = useState<string>();
  const isOpen = isOn(filter, "isOpenSkinBeauty");
  // Both parts of the panel are reported as shown when it mounts, not on every render, because the
  // effect depends on the store alone.
  useEffect(() => {
    for (const shown of ["mlBeautyLive_EXP", "mlBeautyShape_EXP"])
      sendUsage(shown, {}, { event_id: "2201" });
  }, [store]);

  // Takes property names with their new values, so one call can change several at once. The save
  // is asked for after the store has the change.
  const apply = (changes: Readonly<Record<string, unknown>>) => {
    store.onSettingChange(filter, changes);
    templates.saveLater();
  };
  // One switch drives two properties, skin beauty and face shape. Its own position is read from
  // the first alone, so the two have to be set together here.
  const toggle = async (open: boolean) => {
    // Waited for before anything changes, so that the new switch position is applied, and its save
    // asked for, only after the template has been left. If leaving fails, the switch stays as it
    // was.
    await templates.leave();
    apply({ isOpenSkinBeauty: open, isOpenFaceShape: open });
    // Switching off also forgets the place in the panel: no card is chosen and the first group is
    // in front when it is switched on again.
    if (!open) {
      setChosen(undefined);
      setGroup(groups[0]);
    }
    sendUsage("mlBeautyAll", { switch: open, action: "click" });
    sendUsage("operation", { openMeiyan: open });
  };
  // Does not pass through `apply`, so no template save is asked for here; the template is dropped
  // before the store starts the reset.
  const reset = () => {
    templates.drop();
    const flags = ["isOpenSkinBeauty.isResetSkinBeauty", "isOpenFaceShape.isResetFaceShape"];
    store.resetFilter(filter, resetOf(filter, "resetPyxoBeautyCount", flags));
  };

  const items = table[group] ?? [];
  // Looked up by name on each render, so the item is always the table's current one. If the group
  // has no item of that name, variants and slider are left out.
  const item = items.find(({ propertyName }) => propertyName === chosen);
  return (
    <div className={css.tab}>
      <PanelCover visible={store.isResetting} />
      <BeautyDocBanner />
      <SwitchRow
        label="开启美颜"
        isOn={isOpen}
        onToggle={(open) => void toggle(open)}
        onReset={reset}
        names={["CameraMeiyan", "kaiQiMeiYan"]}
      >
        {templates.enabled && (
          <Button
            variant="subtle"
            color="gray"
            size="xs"
            disabled={!isOpen}
            leftSection={<FloppyDiskIcon size={16} />}
            onClick={() => void templates.saveAsNew()}
            {...logged("CameraMeiyan__cunWeiMoBan", "cunWeiMoBan", "存为模版")}
          >
            存为模版
          </Button>
        )}
      </SwitchRow>
      <Switched isOn={isOpen}>
        <div className={css.row}>
          <Tabs
            variant="words"
            flex="1 0 auto"
            value={group}
            onChange={(next) => {
              // Mantine may hand over null for no tab; as undefined it falls under the default of
              // `group` above.
              setGroup(next ?? undefined);
              // The chosen name belongs to the group that is being left, so the new group starts
              // without a chosen card.
              setChosen(undefined);
            }}
          >
            <Tabs.List>
              {groups.map((name) => (
                <Tabs.Tab key={name} value={name}>
                  {name}
                </Tabs.Tab>
              ))}
            </Tabs.List>
          </Tabs>
          {templates.enabled && <TemplateBox templates={templates} />}
        </div>
        <PictureChoice cards={itemCards(filter, items)} chosen={chosen} onChoose={setChosen}>
          {item && (
            <>
              <Variants filter={filter} item={item} group={group} apply={apply} />
              <Strength
                label="强度"
                filter={filter}
                property={propertyOf(filter, item.propertyName)}
                onChange={(value) => {
                  apply({ [item.propertyName]: value });
                  // Items with a listed variant field go by a fixed name, so one with
                  // `uniAlphaType` is reported as "whiteness"; others go by their property name.
                  sendUsage("mlBeautyLive", {
                    degree: value,
                    param: value,
                    tid: reportedNames[item.subTypeField ?? ""] ?? item.propertyName,
                    tid_Tab: group,
                    action: "click",
                  });
                }}
              />
            </>
          )}
        </PictureChoice>
      </Switched>
    </div>
  );
});

/** What the statistics call items that have variants. */
const reportedNames: Readonly<Record<string, string>> = {
  uniAlphaType: "whiteness",
  blurAlphaType: "smoothness",
  thinFaceType: "smoothness",
};

/** What a variant costs, or leaves alone. The smoothness decides which of them this machine has. */
const hints: Readonly<Record<string, string>> = {
  uniAlphaType1: "不对商品生效，微性能损耗",
  blurAlphaType1: "不影响商品展示，有一定性能损耗",
  blurAlphaType2: "针对人脸高级磨皮，高性能损耗",
};

/**
 * The kinds of one item as radio buttons, for example the kinds of smoothing. Draws nothing when
 * the filter has no list of choices for the item's field, so the caller can place it above every
 * slider.
 */
function Variants(props: {
  filter: FilterRecord;
  item: BeautyItem;
  group: string;
  apply(changes: Readonly<Record<string, unknown>>): void;
}) {
  const { filter, item, group, apply } = props;
  const field = item.subTypeField ?? "";
  const choices = propertyOf(filter, field)?.combo_list;
  if (!choices) return null;
  const smoothness = propertyOf(filter, "blurAlphaType")?.combo_list ?? [];
  // The key is field plus value: `uniAlphaType` with value 1 looks up `uniAlphaType1`. The text
  // appears only if the smoothness list has that same value, even when the field is another one.
  const hintOf = (value: unknown) =>
    smoothness.some((choice) => choice.value === value) ? hints[`${field}${String(value)}`] : "";
  // Radio buttons deal in texts, so the choice is found again by its text and the filter gets the
  // raw value, with its original type.
  const choose = (chosen: string) => {
    const choice = choices.find(({ value }) => textOf(value) === chosen);
    if (!choice) return;
    const tab = field === "blurAlphaType" ? "BeautyFaceSmooth" : "BeautyFaceWhite";
    // Only the choice with value 0 can be refused. The check comes before the local store and the
    // filter are touched, so a refusal leaves the former kind in place.
    if (choice.value === 0 && refuseColours(tab)) return;
    // The smoothness is also remembered outside the filter, as a number; the other fields live in
    // the filter alone.
    if (field === "blurAlphaType")
      localStore.set(StoreKey.CAMERA_SETTING_BLURALPHATYPE, Number(choice.value));
    apply({ [field]: choice.value });
    sendUsage("mlBeautyLive", {
      type: choice.name,
      tid: item.propertyName,
      tid_Tab: group,
      action: "click",
    });
  };
  // Labels show what follows the last dot of a name: "a.b" becomes "b", and a name without a dot
  // stays whole, since -1 + 1 starts the cut at 0.
  return (
    <Radio.Group aria-label={item.label} value={textOf(valueOf(filter, field))} onChange={choose}>
      <div className={css.kinds}>
        {choices.map(({ name, value }) => (
          <span key={textOf(value)} className={css.kind}>
            <Radio value={textOf(value)} label={name.slice(name.lastIndexOf(".") + 1)} />
            <Hint>{hintOf(value)}</Hint>
          </span>
        ))}
      </div>
    </Radio.Group>
  );
}

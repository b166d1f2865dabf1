/*
 * Draws the figure panel of the same beauty filter: a switch, picture cards from a table, and
 * below the chosen card either the leg panel or a plain strength slider. Changes go straight to
 * the store as property names with values, and the filter is read again when the panel renders.
 * Only the name of the chosen card is kept here.
 */
import { observer } from "mobx-react-lite";
import { useEffect, useState } from "react";

import { BEAUTY_FILTER } from "#common/filters.ts";
import { LongLegPanel } from "#pages/sourceEdit/camera/legs/LongLegPanel.tsx";
import { bodyTable } from "#pages/sourceEdit/camera/looks/bodyTable.ts";
import { isOn, propertyOf } from "#pages/sourceEdit/camera/looks/filterValues.ts";
import { BeautyDocBanner } from "#pages/sourceEdit/camera/looks/HelpBanner.tsx";
import { itemCards, resetOf } from "#pages/sourceEdit/camera/looks/itemCards.ts";
import { PanelCover } from "#pages/sourceEdit/camera/looks/PanelCover.tsx";
import { Strength } from "#pages/sourceEdit/camera/looks/Strength.tsx";
import { SwitchRow } from "#pages/sourceEdit/camera/looks/SwitchRow.tsx";
import { useSourceEdit } from "#pages/sourceEdit/sourceEditStore.ts";
import { sendUsage } from "#renderer/base/sendUsage.ts";
import { Switched } from "#renderer/ui/MainSwitch.tsx";
import { PictureChoice } from "#renderer/ui/PictureChoice.tsx";
import type { FilterRecord } from "#windows/messages/filters.ts";

import css from "#pages/sourceEdit/camera/looks/looks.module.css";

/**
 * The property name that gets a panel of its own instead of the plain slider.
 */
const LEGS = "LongLeg";

/** The figure, and the length of the legs. */
export const BodyTab = observer(function BodyTab() {
  // Without the filter nothing is drawn, and the hooks in `Body` never run without one.
  const filter = useSourceEdit().filterOf(BEAUTY_FILTER);
  return filter && <Body filter={filter} />;
});

const Body = observer(function Body({ filter }: { filter: FilterRecord }) {
  const store = useSourceEdit();
  // Entries wrap their item in `data`; the cards need the bare items, while the leg panel takes
  // the whole entry.
  const table = bodyTable(store.page.meitiInitConfig, filter);
  const [chosen, setChosen] = useState<string>();
  const isOpen = isOn(filter, "isOpenBeautyBody");
  // Reported when the panel mounts, not again with each change of the filter.
  useEffect(() => sendUsage("mlBeautyBody_EXP", {}, { event_id: "2201" }), [store]);

  // Goes to the store alone; templates have no part in this panel.
  const apply = (changes: Readonly<Record<string, unknown>>) =>
    store.onSettingChange(filter, changes);
  const reset = () => {
    const flags = ["isOpenBeautyBody.isResetBeautyBody"];
    store.resetFilter(filter, resetOf(filter, "resetBeautyBodyCount", flags));
  };

  // While the switch is off there is no entry, so neither a chosen card nor a slider is passed on.
  // The name itself stays in state, so the same card is chosen again once the switch is back on.
  const entry = isOpen ? table.find(({ data }) => data.propertyName === chosen) : undefined;
  return (
    <div className={css.tab}>
      <PanelCover visible={store.isResetting} />
      <BeautyDocBanner />
      <SwitchRow
        label="开启美体"
        isOn={isOpen}
        onToggle={(open) => apply({ isOpenBeautyBody: open })}
        onReset={reset}
        names={["CameraMeiti", "kaiQiMeiTi"]}
      />
      <Switched isOn={isOpen}>
        <span className="label">美体功能建议全身出镜使用哦</span>
        <PictureChoice
          cards={itemCards(
            filter,
            table.map(({ data }) => data),
          )}
          chosen={entry && chosen}
          onChoose={setChosen}
        >
          {entry &&
            (entry.data.propertyName === LEGS ? (
              <LongLegPanel filter={filter} entry={entry} />
            ) : (
              <Strength
                label="强度"
                filter={filter}
                property={propertyOf(filter, entry.data.propertyName)}
                onChange={(value) => {
                  // One object serves both the filter and the statistics, so they cannot differ: a
                  // value of 30 is applied as a property and reported as JSON text with the same
                  // name and number.
                  const changes = { [entry.data.propertyName]: value };
                  apply(changes);
                  sendUsage("mlBeautyBody", {
                    params: JSON.stringify(changes),
                    action: "click",
                  });
                }}
              />
            ))}
        </PictureChoice>
      </Switched>
    </div>
  );
});

import { Button, Switch } from "@mantine/core";
import { ArrowCounterClockwiseIcon } from "@phosphor-icons/react";
import { observer } from "mobx-react-lite";
import { useEffect, useState } from "react";

import { BEAUTY_FILTER } from "#common/filters/filterTypes.ts";
import { LongLegPanel } from "#pages/source-edit/camera/legs/LongLegPanel.tsx";
import { isDegraded } from "#pages/source-edit/camera/looks/beautyTable.ts";
import { bodyTable } from "#pages/source-edit/camera/looks/bodyTable.ts";
import { isInUse, isOn, propertyOf } from "#pages/source-edit/camera/looks/filterValues.ts";
import { BeautyDocBanner } from "#pages/source-edit/camera/looks/HelpBanner.tsx";
import { PanelCover } from "#pages/source-edit/camera/looks/PanelCover.tsx";
import { Strength } from "#pages/source-edit/camera/looks/Strength.tsx";
import { Tiles } from "#pages/source-edit/camera/looks/Tiles.tsx";
import { logged } from "#pages/source-edit/logged.ts";
import { useSourceEdit } from "#pages/source-edit/sourceEditStore.ts";
import type { FilterRecord } from "#windows/filterRecord.ts";

import css from "#pages/source-edit/camera/looks/looks.module.css";

const LEGS = "LongLeg";

/** The figure, and the length of the legs. */
export const BodyTab = observer(function BodyTab() {
  const filter = useSourceEdit().filterOf(BEAUTY_FILTER);
  return filter && <Body filter={filter} />;
});

const Body = observer(function Body({ filter }: { filter: FilterRecord }) {
  const store = useSourceEdit();
  const table = bodyTable(store.page.meitiInitConfig, filter);
  const [chosen, setChosen] = useState<string>();
  const isOpen = isOn(filter, "isOpenBeautyBody");
  useEffect(() => store.sendYqLog("mlBeautyBody_EXP", {}, "2201"), [store]);

  const apply = (changes: Readonly<Record<string, unknown>>) =>
    store.onSettingChange(filter, changes);
  const reset = () => {
    const [count, flag] = ["resetBeautyBodyCount", "isOpenBeautyBody.isResetBeautyBody"] as const;
    store.resetFilter(
      filter,
      isDegraded()
        ? { [count]: Number(filter.setting[count] ?? 0) + 1 }
        : { [flag]: !isOn(filter, flag) },
    );
  };

  const entry = isOpen ? table.find(({ data }) => data.propertyName === chosen) : undefined;
  return (
    <div className={css.tab}>
      <PanelCover visible={store.isResetting} />
      <BeautyDocBanner />
      <div className={css.row}>
        <Switch
          className="grow"
          label="开启美体"
          labelPosition="left"
          checked={isOpen}
          onChange={() => apply({ isOpenBeautyBody: !isOpen })}
          {...logged("CameraMeiti__kaiQiMeiTi", "kaiQiMeiTi")}
        />
        <Button
          variant="subtle"
          color="gray"
          size="xs"
          disabled={!isOpen}
          leftSection={<ArrowCounterClockwiseIcon size={16} />}
          onClick={reset}
          {...logged("CameraMeiti__chongZhi", "chongZhi", "重置")}
        >
          重置
        </Button>
      </div>
      <span className="label">美体功能建议全身出镜使用哦</span>
      <Tiles
        tiles={table.map(({ data: { propertyName, label, image, checked } }) => ({
          key: propertyName,
          label,
          picture: image,
          checked,
          isUsed: isInUse(filter, propertyName),
        }))}
        chosen={entry && chosen}
        disabled={!isOpen}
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
                const changes = { [entry.data.propertyName]: value };
                apply(changes);
                store.sendYqLog("mlBeautyBody", {
                  params: JSON.stringify(changes),
                  action: "click",
                });
              }}
            />
          ))}
      </Tiles>
    </div>
  );
});

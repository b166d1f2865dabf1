/*
 * Lets the host set up the green screen of one source: the switch, the colour to take out, yellow
 * protection and a row of strengths. A change is first shown in the window's own store and then
 * told to the workbench as a message with the source's id. The colour decides the kind of cloth,
 * and the kind decides under which names the strengths are read and written. Colour messages are
 * held back briefly, so that dragging in the picker does not send one for each step.
 */
import { Anchor, Button, Checkbox, LoadingOverlay, TextInput } from "@mantine/core";
import { ArrowCounterClockwiseIcon, SparkleIcon } from "@phosphor-icons/react";
import { debounce } from "lodash-es";
import { observer } from "mobx-react-lite";
import { useEffect, useState } from "react";

import { ChromaColor, GreenScreenKind } from "#common/filters.ts";
import { IpcChannel } from "#common/ipcChannel.ts";
import { settings } from "#common/settings.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isSameString } from "#common/text.ts";
import { useGreenAdjustment } from "#pages/sourceEdit/camera/tabs/greenAdjustment.ts";
import { logged } from "#pages/sourceEdit/logged.ts";
import { useSourceEdit } from "#pages/sourceEdit/sourceEditStore.ts";
import { workbench } from "#pages/sourceEdit/workbench.ts";
import { openExternal } from "#renderer/base/openExternal.ts";
import { openWindow } from "#renderer/base/otherWindows.ts";
import { sendUsage } from "#renderer/base/sendUsage.ts";
import { featureSwitchStore, localStore } from "#renderer/base/stores.ts";
import { useStoreValue } from "#renderer/base/useStoreValue.ts";
import { willSay } from "#renderer/base/workbench.ts";
import { ColorPopover } from "#renderer/ui/ColorPopover.tsx";
import { hexToRgba, rgbaToHex } from "#renderer/ui/colorValues.ts";
import { FormRow } from "#renderer/ui/FormRow.tsx";
import { MainSwitch, Switched } from "#renderer/ui/MainSwitch.tsx";
import { SliderField } from "#renderer/ui/SliderField.tsx";
import { mattingEdit } from "#windows/mattingEdit.ts";
import type { UnmaskRegion } from "#windows/messages/green.ts";

import looks from "#pages/sourceEdit/camera/looks/looks.module.css";
import css from "#pages/sourceEdit/camera/tabs/GreenTab.module.css";

/** Each kind of cloth has all of these of its own. */
const strengths = [
  ["similarity", "相似度", 1000, "setChromaKeyParam"],
  ["smoothness", "平滑度", 1000, "setSmoothnessParam"],
  ["corrosionintensity", "边缘消除强度", 3, "setCorrosionintensityParam"],
  ["spill", "灰度比例", 1000, "setSpillParam"],
  ["deshadow", "去阴影", 1000, "setDeshadowParam"],
] as const;

/**
 * The parts run from 0 to 1, not to 255: they are multiplied by 255 for display and divided by it
 * when they come from the picker or the text field.
 */
interface Colour {
  readonly r: number;
  readonly g: number;
  readonly b: number;
}

/** The green screen behind the host. */
export const GreenTab = observer(function GreenTab() {
  const store = useSourceEdit();
  const { greenData } = store;
  const { sourceId } = store.page;
  const [isBusy, setBusy] = useState(false);
  useEffect(() => sendUsage("GREEN_CONFIG_BUT_SHOW"), [store]);
  // Covers the panel for a set time. The clock lifts the cover, not an answer from the workbench.
  const wait = (milliseconds: number) => {
    setBusy(true);
    setTimeout(() => setBusy(false), milliseconds);
  };

  const screenType = Number(greenData["screen_type"]) as GreenScreenKind;
  // Green uses the bare names, any other kind puts its number in front: for a kind numbered 3 that
  // is not green, "spill" becomes "3_spill". Reading and writing have to use the same prefix, or a
  // slider would not follow its own change.
  const prefix = screenType === GreenScreenKind.GREEN ? "" : `${screenType}_`;
  const isOn = isSameString(greenData["enabled"], true);
  // The switch moves at once because the store is changed first; the message follows and the panel
  // is covered for one second.
  const toggle = (enabled: boolean) => {
    sendUsage("GREEN_CONFIG_BUT_CLICK", { status: enabled ? "1" : "0" });
    store.showGreen({ enabled });
    workbench.say(IpcChannel.EVENT_GREEN_ENABLE, { sourceId, status: enabled ? "open" : "close" });
    wait(1000);
  };
  // Changes nothing in the store itself; it only asks the workbench and covers the panel for 3.5
  // seconds.
  const reset = () => {
    sendUsage("GREEN_CONFIG_RESET_BUT_CLICK");
    workbench.say(IpcChannel.EVENT_GREEN_SETTING_ADJUST, { sourceId });
    wait(3500);
  };
  // `name` is the key in the store and gets the prefix, `signal` is what the workbench is told.
  // The message carries the bare value and the kind beside it, so the prefix stays within this
  // window.
  const change = (name: string, signal: string, param: number | boolean) => {
    store.showGreen({ [prefix + name]: param });
    const message = { sourceId, signal, data: { param }, screenType };
    workbench.say(IpcChannel.EVENT_GREEN_SETTING, message);
  };

  const { isAdjusting, adjust } = useGreenAdjustment(screenType);
  const [isAdjustable] = useStoreValue(featureSwitchStore, "enableGreenAuto");
  const [adjusted = []] = useStoreValue(localStore, StoreKey.GRENN_SCREEN_LOADING_SOURCE);
  // Either sign is enough: this window's own adjustment, or the source's id in the stored list.
  // The second keeps the cover up even when the hook here reports nothing running.
  const isWaiting = isAdjusting || adjusted.includes(sourceId);
  return (
    <div className={`${looks.tab} ${looks.rows}`}>
      <LoadingOverlay
        visible={isBusy || isWaiting}
        {...(isWaiting && {
          loaderProps: { children: <span className="label">AI参数校准中</span> },
        })}
      />
      <MainSwitch
        label="绿幕直播"
        isOn={isOn}
        onToggle={toggle}
        logged={logged("GreenConfig__lvMuZhiBo", "lvMuZhiBo")}
      >
        <Button
          variant="subtle"
          color="gray"
          size="xs"
          disabled={!isOn}
          leftSection={<ArrowCounterClockwiseIcon size={16} />}
          onClick={reset}
          {...logged("GreenConfig__chongZhiSheZhi", "chongZhiSheZhi")}
        >
          重置设置
        </Button>
        <Anchor size="sm" onClick={() => openExternal(`${settings.documentsAddress}/green-screen`)}>
          使用说明
        </Anchor>
      </MainSwitch>
      <Switched isOn={isOn}>
        <FormRow label="免抠区域" hint={"支持绘制添加免抠区域 \n适用于商品人物包含绿色的场景"}>
          <Button onClick={() => openRegions(store.page, greenData)}>区域设置</Button>
        </FormRow>
        <FormRow label="背景颜色">
          <ClothColour />
        </FormRow>
        <FormRow label="黄色保护" hint="开启开关后，将保护黄绿色商品的抠图效果">
          <Checkbox
            label="使用黄绿色保护功能"
            checked={isSameString(greenData[`${prefix}yellowProtect`], true)}
            onChange={({ currentTarget }) =>
              change("yellowProtect", "setYellowProtectParam", currentTarget.checked)
            }
          />
        </FormRow>
        <header className={css.head}>
          <h2 className="grow">参数设置</h2>
          {isAdjustable && (
            <Button
              size="xs"
              leftSection={<SparkleIcon size={16} />}
              disabled={screenType === GreenScreenKind.OTHER}
              loading={isWaiting}
              onClick={adjust}
              {...logged("GreenConfig__aICanShuJiaoZhun", "AI参数校准")}
            >
              AI参数校准
            </Button>
          )}
        </header>
        {strengths.map(([name, label, max, signal]) => {
          // Only a number gets a slider, and 0 counts as one. A strength that is absent for this
          // kind of cloth leaves its whole row out.
          const value = greenData[prefix + name];
          return (
            typeof value === "number" && (
              <FormRow key={name} label={label}>
                <div className="grow">
                  <SliderField
                    value={value}
                    min={0}
                    max={max}
                    onChange={(next) => change(name, signal, next)}
                  />
                </div>
              </FormRow>
            )
          );
        })}
      </Switched>
    </div>
  );
});

/**
 * Hands the regions over as they are, text or list, but turns the flag into a real boolean, as it
 * may be stored in another form.
 */
function openRegions(
  { sourceId, sourceUuid }: { sourceId: string; sourceUuid: string },
  { unmaskRegions, isOpenUnmask }: Readonly<Record<string, unknown>>,
): void {
  openWindow(mattingEdit, {
    sourceId,
    sourceUuid,
    unmaskRegions: unmaskRegions as readonly UnmaskRegion[] | string | undefined,
    isOpenUnmask: isSameString(isOpenUnmask, true),
  });
}

/**
 * Only the pure colours count. (0, 1, 0) is green, but a green of 254 arrives as 0.996 and is
 * OTHER, for which the adjustment button is disabled.
 */
const kindOf = ({ r, g, b }: Colour): GreenScreenKind => {
  if (r === 0 && g === 1 && b === 0) return GreenScreenKind.GREEN;
  return r === 0 && g === 0 && b === 1 ? GreenScreenKind.BLUE : GreenScreenKind.OTHER;
};

/**
 * Serves as check and as conversion: undefined means that the text is no colour. The alpha part is
 * dropped.
 */
function read(text: string): Colour | undefined {
  try {
    const [red, green, blue] = hexToRgba(text);
    return { r: red / 255, g: green / 255, b: blue / 255 };
  } catch {
    return undefined;
  }
}

/**
 * Three significant digits: 128 / 255 = 0.50196… becomes 0.502, which times 255 gives 128.01,
 * still the same shade. 0 and 255 come out as exactly 0 and 1, which `kindOf` relies on.
 */
const rounded = (part: number) => Number((part / 255).toPrecision(3));

/**
 * Only the last colour within a pause of 100 ms is sent. It is made once for the module, because a
 * new one on each render would have a timer of its own and hold nothing back.
 */
const tellColour = debounce(
  (sourceId: string, newSetting: Readonly<Record<string, unknown>>) =>
    workbench.say(IpcChannel.EVENT_GREEN_COLOR, { sourceId, newSetting }),
  100,
);
// Flushing sends a waiting colour at once and does nothing if none waits. Without it, a choice
// made less than 100 ms before closing would be lost with the timer.
addEventListener("pagehide", () => tellColour.flush()); // typed right before the host closes the window

/** The colour that is taken out, by its look or by its number. */
const ClothColour = observer(function ClothColour() {
  const store = useSourceEdit();
  // The store must hold a colour by the time this is drawn; taking the parts out of undefined
  // would throw.
  const { r, g, b } = store.greenData["color"] as Colour;
  const hex = rgbaToHex([r * 255, g * 255, b * 255, 1]);
  // Undefined means that the field follows the colour; a text means that the host is typing and
  // the field shows that instead.
  const [typed, setTyped] = useState<string>();
  // The store takes the colour at once, so swatch and field keep up with the picker, while the
  // message waits. The kind goes along in both, and a new kind makes the panel above switch to
  // that kind's own strengths.
  const pick = (color: Colour) => {
    const screen_type = kindOf(color);
    store.showGreen({ color: { ...color, type: ChromaColor.custom }, screen_type });
    willSay();
    tellColour(store.page.sourceId, {
      color_type: ChromaColor.custom,
      color_r: color.r,
      color_g: color.g,
      color_b: color.b,
      screen_type,
    });
  };
  return (
    <>
      <ColorPopover
        color={{ r: r * 255, g: g * 255, b: b * 255, a: 1 }}
        onPick={({ rgba }) => pick({ r: rounded(rgba.r), g: rounded(rgba.g), b: rounded(rgba.b) })}
      >
        <button
          type="button"
          aria-label="背景颜色"
          className={css.swatch}
          style={{ background: hex }}
        />
      </ColorPopover>
      <TextInput
        w={120}
        aria-label="颜色值"
        value={typed ?? hex}
        error={typed !== undefined && !read(typed)}
        onChange={({ currentTarget }) => {
          const text = currentTarget.value;
          // A readable text is kept whole, another is cut to 9 characters, the length of "#" with
          // eight digits. Half-typed colours therefore remain and are marked as errors until they
          // can be read.
          setTyped(read(text) ? text : text.slice(0, 9));
        }}
        onBlur={() => {
          // Nothing typed means nothing to do. A readable text is picked and the field follows the
          // colour again; an unreadable one stays, with its error, to be corrected.
          const color = typed === undefined ? undefined : read(typed);
          if (color) pick(color);
          if (color) setTyped(undefined);
        }}
      />
    </>
  );
});

/*
 * Renders three panels of switches and boxes: for the stream without overlays, for the live room
 * and for the program itself. Their state comes mainly from the settings store, and a click hands
 * a boolean to one of its methods. Those methods are bound to the store, so they can be passed as
 * they are. The last two panels do not read isLocked, so their boxes stay usable on air.
 */
import { Anchor, Checkbox, Switch, Tooltip } from "@mantine/core";
import { observer } from "mobx-react-lite";
import type { ReactNode } from "react";

import { LiveMode } from "#common/live.ts";
import { HelpPage, openHelp } from "#pages/liveSettings/helpPages.ts";
import type { PanelProps } from "#pages/liveSettings/settingsStore.ts";
import { rapidModeStore } from "#renderer/base/stores.ts";
import { FormRow, FormRows } from "#renderer/ui/FormRow.tsx";

import css from "#pages/liveSettings/LiveSettings.module.css";

/** The second stream, which shows goods without what lies over the picture. */
export const PureFlowPanel = observer(function PureFlowPanel({ store, isLocked }: PanelProps) {
  const { pureFlowCpuAllowed: isAllowed, setting } = store;
  // Rapid mode disables the switch but does not alter what it shows. With an allowed processor and
  // closePureFlow false it is on; without an allowed processor it is off, whatever the setting
  // says.
  const isRapid = rapidModeStore.get("liveMode") === LiveMode.SPEED;
  return (
    <FormRows labelWidth={88}>
      <FormRow label="无贴片模式" hint="注意：极速模式下无贴片模式会被关闭">
        <Switch
          aria-label="无贴片模式"
          checked={isAllowed && !setting.closePureFlow}
          disabled={isLocked || !isAllowed || isRapid}
          onChange={(event) => store.setPureFlow(event.currentTarget.checked)}
        />
        <Anchor component="button" size="sm" onClick={() => openHelp(HelpPage.PURE_FLOW)}>
          查看详细说明
        </Anchor>
        {!isAllowed && (
          <p className={`${css.hint} ${css.trouble}`}>
            您的电脑CPU型号不满足要求，请按照指引升级CPU。
            <Anchor component="button" size="sm" onClick={() => openHelp(HelpPage.RESOLUTION_1080)}>
              查看详情
            </Anchor>
          </p>
        )}
      </FormRow>
    </FormRows>
  );
});

export const RoomPanel = observer(function RoomPanel({ store }: PanelProps) {
  // The fourth box reads store.noFilterOnProduct instead, which is no part of setting: a click
  // sends a request, and the tick moves when takePlainProducts gets the answer.
  const { allowedIncomingCall, hideUserNick, addExistingSource } = store.setting;
  return (
    <div className={css.boxes}>
      <Box label="允许其他人连我" checked={allowedIncomingCall} onChange={store.allowCalls} />
      <Box label="直播间隐藏用户信息" checked={hideUserNick} onChange={store.hideNames} />
      <Box label="支持添加已有元素" checked={addExistingSource} onChange={store.offerExisting} />
      <Box
        label="商品无滤镜"
        description="开启后美颜滤镜仅针对面部等皮肤区域生效"
        checked={store.noFilterOnProduct}
        onChange={store.askForPlainProducts}
      />
    </div>
  );
});

/**
 * The plain div around the second box gives Tooltip an element to attach its ref to; Box does not
 * forward one.
 */
export const ProgramPanel = observer(function ProgramPanel({ store }: PanelProps) {
  const { isLogoutWhenAppExit, isSupportResizeWindow } = store.setting;
  return (
    <div className={css.boxes}>
      <Box
        label="应用退出前默认退出登录"
        checked={isLogoutWhenAppExit}
        onChange={store.signOutAtExit}
      />
      <Tooltip label="窗口宽高最小可调整为350x300" position="bottom-start">
        <div>
          <Box
            label="窗口大小支持自由调整"
            description="适用于滤镜窗口，下次打开时生效"
            checked={isSupportResizeWindow}
            onChange={store.allowSmallWindows}
          />
        </div>
      </Tooltip>
    </div>
  );
});

function Box(props: {
  label: string;
  description?: ReactNode;
  checked: boolean;
  onChange(checked: boolean): void;
}) {
  // Turns the checkbox event into the bare boolean that the store's methods take.
  const { onChange, ...others } = props;
  return <Checkbox {...others} onChange={(event) => onChange(event.currentTarget.checked)} />;
}

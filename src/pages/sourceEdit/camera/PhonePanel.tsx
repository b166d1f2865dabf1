/*
 * Shows the settings of a phone used as a camera, with a live list of phones in the place of the
 * device property. The list is not fetched: a refresh asks for a search, and the reports that
 * arrive through the workbench are folded into it one by one. The same reports raise or close the
 * failure notice. Choosing a phone only writes its id to the form, and the line's new state comes
 * back as another report.
 */
import { Button } from "@mantine/core";
import { observer } from "mobx-react-lite";
import { Fragment, useEffect, useEffectEvent, useState } from "react";

import { Turns } from "#pages/sourceEdit/camera/CameraConfig.tsx";
import { ConnState, type Phone, phonesAfter } from "#pages/sourceEdit/camera/phones.ts";
import { logged } from "#pages/sourceEdit/logged.ts";
import { SettingRow } from "#pages/sourceEdit/settings/SettingRow.tsx";
import { useSourceEdit } from "#pages/sourceEdit/sourceEditStore.ts";
import { workbench } from "#pages/sourceEdit/workbench.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { reportCostReduction } from "#renderer/base/reportCostReduction.ts";
import { UsageKey } from "#renderer/base/tables/fixedNames.ts";
import { DynamicTextPrompt, type TextPrompt } from "#renderer/ui/DynamicTextPrompt.tsx";
import { FormRow, FormRows } from "#renderer/ui/FormRow.tsx";
import { RefreshButton } from "#renderer/ui/RefreshButton.tsx";
import { toast } from "#renderer/ui/toast.tsx";

import css from "#pages/sourceEdit/camera/camera.module.css";

const TAG = "[mobile-camera-config]";
const CABLE = 0;
/** Of the notice that a phone could not be connected. */
const FAILURE = { key: "phone-failure" };

/** A phone in the place of a camera. */
export const PhonePanel = observer(function PhonePanel() {
  const store = useSourceEdit();
  const { properties } = store;
  const [phones, setPhones] = useState<readonly Phone[]>([]);
  const [prompt, setPrompt] = useState<TextPrompt>();
  // The setting may be absent, in which case the cable is assumed. It is turned into a number
  // because the comparison with CABLE below is strict.
  const connection = Number(store.settings["ndi_conn_type"] ?? CABLE);

  // As an effect event it sees the current store when called, without making the mount effect
  // depend on it and subscribe anew.
  const refresh = useEffectEvent(() => {
    rendererLogger.info(`${TAG}handleRefreshDevice`);
    store.onPropertyButtonClick("refresh");
  });
  const hear = useEffectEvent((report: unknown) => {
    // The updater form builds on the list left by the report before, even when no render has
    // happened between the two.
    setPhones((now) => phonesAfter(now, report).phones); // reports come in quick succession
    // Asked a second time with an empty list just to learn the event; the phones of this result
    // are thrown away. Notices are kept out of the state updater above because React may run an
    // updater more than once.
    const { event } = phonesAfter([], report);
    if (event === "connected") {
      toast.close(FAILURE.key);
      reportCostReduction({ mainType: "device", subType: "mobileCamera", extraInfo: "" });
    }
    if (event === "failed") {
      rendererLogger.error(`${TAG}MOBILE_DEVICE_INSERTION`, connection);
      // The advice depends on the connection in force when the report arrives: plug the cable in
      // again, or make sure both are on the same network.
      toast.error(
        connection === CABLE ? "连接失败，请重新插拔数据线" : "连接失败，请保证在同一局域网",
        FAILURE,
      );
    }
    if (event === "not trusted") {
      rendererLogger.error(`${TAG}MOBILE_DEVICE_TRUST`);
      toast.error("连接失败，请先在电脑上安装iTunes软件并在手机上点击信任此电脑", FAILURE);
    }
  });
  useEffect(() => {
    // Listening starts before the refresh, so that no report the refresh brings about can be
    // missed. The returned function ends the subscription on unmount.
    const end = workbench.on({ MOBILE_CAMERA_STATE_CALLBACK: ([report]) => hear(report) });
    refresh();
    // The prompt is an extra: if it cannot be had, the failure is logged and its row is simply not
    // drawn.
    workbench.ask("SHARE_DATA", "generalPrompt").then(
      (prompts) => setPrompt(prompts[UsageKey.MOBILE_CAMERA_BEFORE_USAGE]),
      (error: unknown) => rendererLogger.info(`${TAG}generalPrompt`, error),
    );
    return end;
  }, []);
  useEffect(() => rendererLogger.info(`${TAG}ndiConnectType`, connection), [connection]);

  // Stands after all the hooks, because React needs them called in the same order on each render.
  // The effects above run even while nothing is drawn.
  if (properties.length === 0) return null;
  // One connecting phone disables the buttons of all lines, so no second phone can be chosen until
  // that attempt has ended.
  const isBusy = phones.some(({ conn_state }) => conn_state === ConnState.CONNECTING);
  return (
    <FormRows>
      {properties.map((property) =>
        property.name === "device_uuid" ? (
          <Fragment key={property.name}>
            <FormRow label="连接设备">
              {phones.length === 0 ? (
                <>
                  <span className="label">暂未搜到</span>
                  <RefreshButton
                    onClick={() => refresh()}
                    logged={logged("MobileCameraConfig__shuaXin", "shuaXin", "刷新")}
                  />
                </>
              ) : (
                <ul className={css.phones}>
                  {phones.map((phone) => (
                    <PhoneLine
                      key={phone.device_uuid}
                      phone={phone}
                      disabled={isBusy}
                      onChoose={(device_uuid) => store.updateForm({ device_uuid })}
                    />
                  ))}
                </ul>
              )}
            </FormRow>
            {prompt && (
              <FormRow label="">
                <DynamicTextPrompt {...prompt} className="label grow" />
              </FormRow>
            )}
          </Fragment>
        ) : (
          <SettingRow key={property.name} property={property} />
        ),
      )}
      <Turns />
    </FormRows>
  );
});

/**
 * Keyed by the same states that the reports set on a phone; a new state needs its text here too.
 */
const labels = {
  [ConnState.CONNECTED]: "已连接",
  [ConnState.DISCONNECTED]: "未连接",
  [ConnState.CONNECTING]: "连接中...",
};

/**
 * One phone with its state and a single button that connects or disconnects, depending on that
 * state. While connecting, the text is still that for connecting, but the panel has the button
 * disabled.
 */
function PhoneLine(props: {
  phone: Phone;
  disabled: boolean;
  /** Its id to connect it, nothing to let it go. */
  onChoose(id: string): void;
}) {
  const { phone, disabled, onChoose } = props;
  const isConnected = phone.conn_state === ConnState.CONNECTED;
  const text = isConnected ? "断开连接" : "连接";
  return (
    <li>
      <span className="grow cut">{phone.device_model}</span>
      <span className="label" data-state={phone.conn_state}>
        {labels[phone.conn_state]}
      </span>
      <Button
        variant="subtle"
        size="xs"
        disabled={disabled}
        onClick={() => onChoose(isConnected ? "" : phone.device_uuid)}
        {...logged("MobileCameraConfig__lianJie", "lianJie", text)}
      >
        {text}
      </Button>
    </li>
  );
}

import { Select, Slider, UnstyledButton } from "@mantine/core";
import { CaretDownIcon, CaretUpIcon } from "@phosphor-icons/react";
import { observer } from "mobx-react-lite";
import { useEffect, useState } from "react";

import { IpcChannel } from "#common/ipcChannel.ts";
import { settings } from "#common/settings.ts";
import { isCaptureDeviceSource, isMediaDeviceSource } from "#common/sourceKinds.ts";
import { SourceType } from "#common/sources.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { MixerStore } from "#pages/mixer/mixerStore.ts";
import { workbench } from "#pages/mixer/workbench.ts";
import { soundLevelOf } from "#platform/media/client/soundLevels.ts";
import { openExternal } from "#renderer/base/openExternal.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { AdvancedAudioSettings } from "#renderer/ui/AdvancedAudioSettings.tsx";
import { clickLog } from "#renderer/ui/clickLog.ts";
import { Notice } from "#renderer/ui/Notice.tsx";
import { Meter, NO_MICROPHONE, SoundButton } from "#renderer/ui/sound.tsx";
import { Tip } from "#renderer/ui/Tip.tsx";
import { useHeldValue } from "#renderer/ui/useHeldValue.ts";
import { WindowFrame } from "#renderer/ui/WindowFrame.tsx";
import { componentTracker } from "#telemetry/componentTracker.ts";
import type { SoundRecord } from "#windows/messages/sounds.ts";

import css from "#pages/mixer/Mixer.module.css";

const logged = clickLog("volcontrol-detail");

/** All sounds of the programme under each other, and what is set rarely below them. */
export const Mixer = observer(function Mixer({ store }: { store: MixerStore }) {
  const [isOpen, setOpen] = useState(false);
  useEffect(() => {
    componentTracker("VOL_CONTROL").sendExp({ eventId: "OPEN" });
    const save = () => workbench.say(IpcChannel.EVENT_SETTING_SAVE_CACHE, {});
    addEventListener("pagehide", save);
    const endListening = workbench.on(store.heard);
    return () => {
      removeEventListener("pagehide", save);
      endListening();
    };
  }, [store]);

  const { sounds } = store;
  return (
    <WindowFrame>
      <main className={css.body}>
        <HelpTip />
        {sounds.map((sound) => (
          <Strip key={sound.uuid} sound={sound} store={store} />
        ))}
        {sounds.length > 0 && (
          <UnstyledButton
            className={css.more}
            aria-expanded={isOpen}
            onClick={() => setOpen(!isOpen)}
            {...logged("native-render__gaoJiSheZhi", "gaoJiSheZhi", "高级设置")}
          >
            高级设置
            {isOpen ? (
              <CaretUpIcon size={14} weight="bold" />
            ) : (
              <CaretDownIcon size={14} weight="bold" />
            )}
          </UnstyledButton>
        )}
        {isOpen &&
          sounds.map((sound) => (
            <section
              key={sound.uuid}
              className={css.advanced}
              aria-label={`${sound.name} 高级设置`}
            >
              <h2>{sound.name}</h2>
              <AdvancedAudioSettings sound={sound} editor={store.editorOf(sound)} />
            </section>
          ))}
      </main>
    </WindowFrame>
  );
});

function HelpTip() {
  const [isHidden, setHidden] = useState(localStore.isOn(StoreKey.HIDE_VOLCONTROL_DOCUMENT_TIPS));
  if (isHidden) return null;
  return (
    <Notice
      action="查看"
      mark={logged("volcontrol-doc__zhaKan", "zhaKan", "查看")}
      onAction={() => openExternal(`${settings.documentsAddress}/mixer`)}
      onClose={() => {
        localStore.set(StoreKey.HIDE_VOLCONTROL_DOCUMENT_TIPS, true);
        setHidden(true);
      }}
    >
      如何使用混音器功能：《Orvessa主播混音器白皮书》
    </Notice>
  );
}

const SIGN_MARKS = {
  microphone: logged("native-render__line_84", "line_84"),
  desktop: logged("native-render__line_98", "line_98"),
};

const Strip = observer(function Strip({ sound, store }: { sound: SoundRecord; store: MixerStore }) {
  const { name, muted, info, sourceType, type } = sound;
  const [peak, hold] = useLevel(sound.uuid);
  const editor = store.editorOf(sound);
  const isDevice = isMediaDeviceSource(sourceType);
  const volume = useHeldValue(muted ? 0 : (info.volume ?? 0), (next) => {
    rendererLogger.info("[VolcontrolDetail]onVolumeAfterChange", name, next);
    editor.change({ info: { ...info, volume: next }, muted: next <= 0 });
  });
  /** It comes in by a device, as the host's voice does; a film's and other programs' goes out. */
  const isIncoming = isCaptureDeviceSource(sourceType);
  const sign = isIncoming ? "microphone" : "desktop";
  return (
    <section className={css.strip} aria-label={name}>
      <h2 className="cut">{name}</h2>
      <Device sound={sound} store={store} />
      <span className="label">{isIncoming ? "输入音量" : "输出音量"}</span>
      <div className={css.volume}>
        <Slider
          thumbLabel={`${name} 音量`}
          min={info.volume_minimum ?? 0}
          max={info.volume_maximum ?? 100}
          disabled={store.isLocked && isDevice}
          {...volume}
          {...logged("native-render__item-info-volume-slider")}
        />
        <Meter peak={hold} muted={muted} />
      </div>
      <b>{Math.round(volume.value)}</b>
      {type !== undefined && (
        <SoundButton
          kind={sign}
          label={`${name}${muted ? " 取消静音" : " 静音"}`}
          level={Math.ceil(10 * peak)}
          muted={muted}
          lost={sound.isLost}
          disabled={store.isLocked}
          mark={SIGN_MARKS[sign]}
          onClick={() => {
            rendererLogger.info("[VolcontrolDetail]toggleMuted", name, muted);
            editor.change({ muted: !muted });
          }}
        />
      )}
    </section>
  );
});

const NO_DEVICE = "None";

function Device({ sound, store }: { sound: SoundRecord; store: MixerStore }) {
  const { availableDeviceList: devices, sourceType } = sound;
  if (devices.length === 0) return null;
  const isInput = sourceType === SourceType.AUDIO_INPUT;
  const label = isInput ? "输入设备" : "输出设备";
  const chosen = devices.find(({ selected }) => selected) ?? devices[0];
  return (
    <>
      <span className="label">{label}</span>
      <Tip disabled={chosen?.deviceName !== NO_DEVICE} label={NO_MICROPHONE}>
        <Select
          className={css.wide}
          aria-label={`${sound.name} ${label}`}
          allowDeselect={false}
          disabled={store.isLocked && isInput}
          data={devices.map(({ deviceId, deviceName }) => ({
            value: deviceId,
            label: deviceName === NO_DEVICE ? "无" : deviceName,
          }))}
          value={chosen?.deviceId ?? null}
          onDropdownOpen={() => workbench.say(IpcChannel.EVENT_GET_VOLUME_DEVICE, {})}
          onChange={(deviceId) => {
            if (deviceId !== null) store.chooseDevice(sound, deviceId);
          }}
          {...logged("native-render__line_128", "line_128")}
        />
      </Tip>
    </>
  );
}

const LOOK_EVERY = 50;

/** Follows the sound itself: the engine tells this window as it tells the workbench. */
function useLevel(uuid: string): readonly [peak: number, hold: number] {
  const [level, setLevel] = useState<readonly [number, number]>([0, 0]);
  useEffect(() => {
    const look = setInterval(() => setLevel(soundLevelOf(uuid)), LOOK_EVERY);
    return () => clearInterval(look);
  }, [uuid]);
  return level;
}

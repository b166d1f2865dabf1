import { Button, Checkbox, Slider } from "@mantine/core";
import {
  MegaphoneSimpleIcon,
  SpeakerHighIcon,
  SpeakerLowIcon,
  SpeakerNoneIcon,
} from "@phosphor-icons/react";
import { observer } from "mobx-react-lite";
import { useEffect, useState } from "react";

import { VoiceSettings, workbench } from "#pages/voiceBroadcast/voiceSettings.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { clickLog } from "#renderer/ui/clickLog.ts";
import { MainSwitch, Switched } from "#renderer/ui/MainSwitch.tsx";
import { WindowFrame } from "#renderer/ui/WindowFrame.tsx";

import css from "#pages/voiceBroadcast/VoiceBroadcast.module.css";

const logged = clickLog("audio-playout");
const steps = [-10, -5, 0, 5, 10].map((value) => ({ value }));
const speakers = [SpeakerHighIcon, SpeakerNoneIcon, SpeakerLowIcon] as const;

/** Which events of the room are read aloud to the viewers, and in which voice. */
export const VoiceBroadcast = observer(function VoiceBroadcast() {
  const [voice] = useState(() => new VoiceSettings());
  useEffect(() => {
    rendererLogger.info("[AudioPlayout]open audioplayout");
    return workbench.on(voice.heard);
  }, [voice]);
  const Speaker = speakers[voice.picture] ?? SpeakerHighIcon;
  const slider = (name: "volume" | "rate" | "pitch", label: string) => ({
    thumbLabel: label,
    value: voice[name],
    onChange: (value: number) => voice.setValue(name, value),
    onChangeEnd: (value: number) => voice.applyValue(name, value),
    ...logged("app__volume-slider"),
  });
  const check = (name: "enterEnable" | "commentEnable" | "linkmicEnable", label: string) => (
    <Checkbox
      label={label}
      checked={voice[name]}
      onChange={({ currentTarget }) => voice.setSwitch(name, currentTarget.checked)}
      {...logged("app__comment-checkbox")}
    />
  );
  return (
    <WindowFrame title="语音播报">
      <main className={css.body}>
        <MainSwitch
          label="语音播报开关"
          hint="开启后系统将通过语音对直播间内用户的行为进行播报，连麦场景不支持。"
          sign={MegaphoneSimpleIcon}
          isOn={voice.enable}
          onToggle={voice.setEnabled}
          logged={logged("app__enable-switch")}
        />
        <Switched isOn={voice.enable}>
          <h2>播报设置</h2>
          <div className={css.kinds}>
            {check("enterEnable", "进入直播间提醒")}
            {check("commentEnable", "直播间评论提醒")}
            {check("linkmicEnable", "粉丝连麦提醒")}
          </div>
          <h2>
            语音设置
            <Button
              size="xs"
              leftSection={<Speaker size={18} />}
              onClick={voice.test}
              {...logged("app__shiTing", "shiTing", "试听")}
            >
              试听
            </Button>
          </h2>
          <div className={css.sliders}>
            <label>播报音量</label>
            <small>0</small>
            <Slider
              min={0}
              max={100}
              marks={[{ value: 0 }, { value: 100 }]}
              {...slider("volume", "播报音量")}
            />
            <b>{voice.volume}</b>
            <label>播报语速</label>
            <small>慢</small>
            <Slider
              min={-10}
              max={10}
              marks={steps}
              startPointValue={0}
              {...slider("rate", "播报语速")}
            />
            <span>快</span>
            <label>播报音调</label>
            <small>低</small>
            <Slider
              min={-10}
              max={10}
              marks={steps}
              startPointValue={0}
              {...slider("pitch", "播报音调")}
            />
            <span>高</span>
          </div>
        </Switched>
      </main>
    </WindowFrame>
  );
});

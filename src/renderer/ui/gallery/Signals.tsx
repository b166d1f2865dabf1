import { Button } from "@mantine/core";
import { WarningCircleIcon, WarningIcon } from "@phosphor-icons/react";
import { useState } from "react";

import { Part, Row } from "#renderer/ui/gallery/Part.tsx";
import { OnAirSign, OnlyHimself } from "#renderer/ui/OnAirSign.tsx";
import { Grip, Section } from "#renderer/ui/Section.tsx";
import { Meter, SoundButton } from "#renderer/ui/sound.tsx";

import css from "#renderer/ui/gallery/Controls.module.css";

const colours = {
  well: "四周",
  sunk: "可填",
  ground: "窗口",
  float: "浮层",
  raised: "可按",
  lifted: "指到",
} as const;
const signals = {
  accent: "选中、下一步",
  live: "正在直播",
  danger: "危险、错误",
  warn: "留意",
  ok: "正常",
} as const;

/** Colours, type, and what speaks of the live. */
export function Signals() {
  const [muted, setMuted] = useState(false);
  const [height, setHeight] = useState(72);
  return (
    <div>
      <Part name="颜色">
        <div className={css.greys}>
          {Object.entries(colours).map(([name, role]) => (
            <div key={name} style={{ background: `var(--${name})` }}>
              <b>{role}</b>
              <span>{name}</span>
            </div>
          ))}
        </div>
        <div className={css.signals}>
          {Object.entries(signals).map(([name, role]) => (
            <div key={name}>
              <i style={{ background: `var(--${name})` }} />
              {role}
              <span>{name}</span>
            </div>
          ))}
        </div>
      </Part>
      <Part name="文字">
        <p style={{ fontSize: 28, lineHeight: "36px", fontWeight: 600 }}>28　¥38,420</p>
        <p style={{ fontSize: 20, lineHeight: "28px", fontWeight: 600 }}>
          20　你的粉丝正在赶来的路上
        </p>
        <p style={{ fontSize: 16, lineHeight: "24px" }}>16　釉色好温柔，像下过雨的天</p>
        <p>14　主机位 ZV-E10</p>
        <p className="label">13　开播时间:2026/03/14 19:32:08</p>
      </Part>
      <Part name="直播状态">
        <div className={css.line}>
          <OnAirSign>直播中·2小时14分钟</OnAirSign>
          <OnAirSign paused>直播中·2小时14分钟</OnAirSign>
          <OnlyHimself isOn>·2小时14分钟</OnlyHimself>
        </div>
        <Row name="声音">
          <SoundButton
            large
            kind="microphone"
            label="静音"
            level={6}
            muted={muted}
            onClick={() => setMuted(!muted)}
          />
          <SoundButton large kind="microphone" label="静音" level={0} muted />
          <SoundButton large kind="microphone" label="静音" level={0} lost />
          <SoundButton large kind="desktop" label="静音" level={4} />
          <SoundButton kind="desktop" label="静音" level={0} muted />
        </Row>
        <Row name="电平">
          <div className="grow">
            <Meter peak={0.58} muted={muted} />
          </div>
        </Row>
        <Row name="画面">
          <span className={css.fps}>
            帧率:<b style={{ color: "var(--ok)" }}>25.0fps</b>
          </span>
          <span className={css.fps}>
            <WarningIcon size={16} weight="fill" color="var(--warn)" /> 帧率:
            <b style={{ color: "var(--warn)" }}>17.3fps</b>
          </span>
          <span className={css.fps}>
            <WarningCircleIcon size={16} weight="fill" color="var(--danger)" /> 帧率:
            <b style={{ color: "var(--danger)" }}>8.1fps</b>
          </span>
        </Row>
        <Row name="主操作">
          <Button size="lg" variant="filled">
            立即开播
          </Button>
          <Button size="lg">暂停/结束直播</Button>
        </Row>
      </Part>
      <Part name="分栏">
        <Section title="实时数据" height={height}>
          <span className={css.inside}>拖动下面的线</span>
        </Section>
        <Grip onMove={(down) => setHeight((now) => Math.max(40, now + down))} />
        <Section title="互动消息" height={72} actions={<Button size="xs">清空</Button>} />
      </Part>
    </div>
  );
}

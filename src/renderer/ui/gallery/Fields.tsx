import { ColorInput, PasswordInput, Select, Slider, Textarea, TextInput } from "@mantine/core";
import { MagnifyingGlassIcon } from "@phosphor-icons/react";
import { useState } from "react";

import { FileField } from "#renderer/ui/FileField.tsx";
import { Part, Row } from "#renderer/ui/gallery/Part.tsx";
import { Sources } from "#renderer/ui/gallery/Sources.tsx";
import { NumberField } from "#renderer/ui/NumberField.tsx";
import { SliderField } from "#renderer/ui/SliderField.tsx";

import css from "#renderer/ui/gallery/Controls.module.css";

/** What is filled in. */
export function Fields() {
  const [gain, setGain] = useState(12);
  const [strength, setStrength] = useState(0.36);
  const [path, setPath] = useState("/home/live/视频/开窑花絮.mp4");
  return (
    <div>
      <Part name="填写">
        <div className={css.fields}>
          <TextInput label="场次标题" placeholder="请输入标题" />
          <TextInput
            label="搜索"
            placeholder="素材名称"
            leftSection={<MagnifyingGlassIcon size={18} />}
          />
          <TextInput label="模板名称" defaultValue="　" error="保存失败,名称不可为空" />
          <TextInput label="偏移" defaultValue="120" disabled />
          <Select label="输入设备" data={["USB 麦克风", "系统默认"]} defaultValue="USB 麦克风" />
          <NumberField label="增益" min={0} max={30} suffix=" dB" value={gain} onChange={setGain} />
          <PasswordInput label="密码" defaultValue="12345678" />
          <ColorInput label="文字颜色" defaultValue="#f5c25f" />
        </div>
        <FileField label="本地文件" value={path} onChange={setPath} />
        <Textarea
          mt="sm"
          label="口播"
          defaultValue="今天的杯子都是前天刚出窑的，每一只的釉色都不一样。"
        />
      </Part>
      <Part name="可拖动的列表">
        <Sources />
      </Part>
      <Part name="滑杆">
        <SliderField
          label="强度"
          min={0}
          max={1}
          step={0.01}
          value={strength}
          onChange={setStrength}
        />
        <Row name="只读">
          <Slider defaultValue={64} className="grow" />
          <b>64</b>
          <Slider defaultValue={30} disabled w={72} />
        </Row>
      </Part>
    </div>
  );
}

import {
  Button,
  Checkbox,
  Kbd,
  Menu,
  Popover,
  Radio,
  SegmentedControl,
  Switch,
  Tabs,
  Tooltip,
} from "@mantine/core";
import {
  DotsThreeIcon,
  EyeIcon,
  GearSixIcon,
  LockSimpleIcon,
  PlusIcon,
  TrashIcon,
} from "@phosphor-icons/react";
import { useState } from "react";

import { ColorPopover } from "#renderer/ui/ColorPopover.tsx";
import { Part, Row } from "#renderer/ui/gallery/Part.tsx";
import { Hint } from "#renderer/ui/Hint.tsx";
import { IconButton } from "#renderer/ui/IconButton.tsx";
import { MainSwitch, Switched } from "#renderer/ui/MainSwitch.tsx";
import { RefreshButton } from "#renderer/ui/RefreshButton.tsx";
import { toast } from "#renderer/ui/toast.tsx";

import css from "#renderer/ui/gallery/Controls.module.css";

/** What is pressed and what is chosen. */
export function Presses() {
  const [isOn, setOn] = useState(false);
  return (
    <div>
      <Part name="按钮">
        {(["常态", "不可用", "进行中"] as const).map((state) => {
          const common = { disabled: state === "不可用", loading: state === "进行中" };
          return (
            <Row key={state} name={state}>
              <Button variant="filled" {...common}>
                保存
              </Button>
              <Button {...common}>修改</Button>
              <Button variant="light" color="red" {...common}>
                删除
              </Button>
              <Button variant="subtle" color="gray" {...common}>
                取消
              </Button>
            </Row>
          );
        })}
        <Row name="三种高度">
          <Button size="xs">28</Button>
          <Button leftSection={<PlusIcon size={16} weight="bold" />}>36</Button>
          <Button size="lg">48</Button>
        </Row>
        <Row name="图标">
          <IconButton icon={EyeIcon} label="显示" size="sm" />
          <IconButton icon={GearSixIcon} label="设置" size="sm" raised />
          <IconButton icon={TrashIcon} label="删除" size="sm" disabled />
          <IconButton icon={LockSimpleIcon} label="解锁" on />
          <IconButton icon={DotsThreeIcon} label="更多" />
        </Row>
      </Part>
      <Part name="选择">
        <Row name="开关">
          <Switch defaultChecked label="智能降噪" />
          <Switch label="自动增益" />
          <Switch disabled defaultChecked />
        </Row>
        <MainSwitch label="开启美体" isOn={isOn} onToggle={setOn}>
          <RefreshButton onClick={() => toast.info("刷新")} />
        </MainSwitch>
        <Switched isOn={isOn}>
          <span className="label">
            美体功能建议全身出镜使用哦<Hint>关闭后保留原来的设置</Hint>
          </span>
        </Switched>
        <Row name="多选">
          <Checkbox defaultChecked label="自动保存" />
          <Checkbox label="静音" />
          <Checkbox disabled label="循环" />
        </Row>
        <Row name="单选">
          <Radio name="a" defaultChecked label="自然" />
          <Radio name="a" label="女神" />
          <Radio disabled label="男神" />
        </Row>
        <Row name="分段">
          <SegmentedControl data={["竖屏", "横屏"]} />
        </Row>
        <Row name="标签页">
          <Tabs variant="words" defaultValue="脸型">
            <Tabs.List>
              <Tabs.Tab value="基础">基础</Tabs.Tab>
              <Tabs.Tab value="脸型">脸型</Tabs.Tab>
              <Tabs.Tab value="五官" disabled>
                五官
              </Tabs.Tab>
            </Tabs.List>
          </Tabs>
        </Row>
        <Tabs variant="side" orientation="vertical" defaultValue="基础设置">
          <Tabs.List>
            <Tabs.Tab value="基础设置">基础设置</Tabs.Tab>
            <Tabs.Tab value="美颜设置">美颜设置</Tabs.Tab>
          </Tabs.List>
          <Tabs.Panel value="基础设置" p="sm" className="label">
            窗口的各部分
          </Tabs.Panel>
        </Tabs>
      </Part>
      <Part name="浮层">
        <div className={css.line}>
          <Menu position="bottom-start" width={168}>
            <Menu.Target>
              <Button>菜单</Button>
            </Menu.Target>
            <Menu.Dropdown>
              <Menu.Item rightSection={<Kbd>F2</Kbd>}>重命名</Menu.Item>
              <Menu.Item disabled>上传场景</Menu.Item>
              <Menu.Sub>
                <Menu.Sub.Target>
                  <Menu.Sub.Item>变换</Menu.Sub.Item>
                </Menu.Sub.Target>
                <Menu.Sub.Dropdown>
                  <Menu.Item>水平翻转</Menu.Item>
                </Menu.Sub.Dropdown>
              </Menu.Sub>
              <Menu.Divider />
              <Menu.Item color="red">删除</Menu.Item>
            </Menu.Dropdown>
          </Menu>
          <Popover width={240} withArrow>
            <Popover.Target>
              <Button>气泡</Button>
            </Popover.Target>
            <Popover.Dropdown>将鼠标移到画面上可以调整位置</Popover.Dropdown>
          </Popover>
          <ColorPopover
            color={{ r: 158, g: 210, b: 216, a: 1 }}
            onPick={({ hex }) => toast.info(hex)}
          >
            <Button>颜色</Button>
          </ColorPopover>
          <Tooltip label="上下拖拽调整布局" openDelay={0}>
            <Button>说明</Button>
          </Tooltip>
        </div>
      </Part>
    </div>
  );
}

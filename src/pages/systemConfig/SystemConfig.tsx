import { Button, Group, Radio, Switch, Text } from "@mantine/core";

import { ServiceEnvironment } from "#common/environment.ts";
import { IpcChannel } from "#common/ipcChannel.ts";
import type { ValuesOf } from "#common/storedValues.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { SettingKey, SettingOf } from "#common/stores.ts";
import { appInfo, isPre } from "#renderer/base/appInfo.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";
import { localStore } from "#renderer/base/stores.ts";
import { FormRow, FormRows } from "#renderer/ui/FormRow.tsx";
import { WindowFrame } from "#renderer/ui/WindowFrame.tsx";

const home = appInfo.userDataFolder;
const FOLDERS = {
  应用主目录: home,
  crashlog目录: `${home}/crashLogs`,
  应用日志: `${home}/logs`,
  SDK日志: home.replace(/[^/]+\/?$/, "ovlive/logs"),
};

/** For developers: where the program gets its service and keeps its files. A change starts it anew. */
export function SystemConfig() {
  return (
    <WindowFrame enableMaxmize>
      <FormRows labelWidth={112}>
        <FormRow label="环境">
          <Radio.Group
            defaultValue={isPre() ? ServiceEnvironment.PRE : ServiceEnvironment.ONLINE}
            onChange={(environment) => restartWith(StoreKey.LIVE_ANCHOR_ENV, environment)}
          >
            <Group gap="lg">
              <Radio value={ServiceEnvironment.PRE} label="预发" />
              <Radio value={ServiceEnvironment.ONLINE} label="线上" />
            </Group>
          </Radio.Group>
        </FormRow>
        <Preference label="打开性能检测" name={StoreKey.DO_COLLECT_PERFORMANCE} />
        <Preference label="打开dev tool" name={StoreKey.OPEN_DEV_TOOLS} />
        {Object.entries(FOLDERS).map(([name, path]) => (
          <FormRow key={name} label={name}>
            <Group wrap="nowrap" flex={1} miw={0}>
              <Button
                flex="none"
                onClick={() => tellMain(IpcChannel.SHOW_ITEM_IN_FOLDER, { path })}
              >
                打开
              </Button>
              <Text span className="label" lh="18px" style={{ overflowWrap: "anywhere" }}>
                {path}
              </Text>
            </Group>
          </FormRow>
        ))}
      </FormRows>
    </WindowFrame>
  );
}

function Preference({ label, name }: { label: string; name: SettingOf<boolean> }) {
  return (
    <FormRow label={label}>
      <Switch
        aria-label={label}
        defaultChecked={localStore.isOn(name)}
        onChange={(event) => restartWith(name, event.currentTarget.checked)}
      />
    </FormRow>
  );
}

function restartWith<Key extends SettingKey>(name: Key, value: ValuesOf<"config">[Key]): void {
  localStore.set(name, value);
  tellMain(IpcChannel.APP_RELAUNCH);
}

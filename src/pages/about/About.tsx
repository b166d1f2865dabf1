import { useEffect, useState } from "react";

import { StoreKey } from "#common/storeKey.ts";
import type { SettingKey } from "#common/stores.ts";
import { textOf } from "#common/text.ts";
import { appInfo, isPre } from "#renderer/base/appInfo.ts";
import { localStore } from "#renderer/base/stores.ts";
import { workbenchOf } from "#renderer/base/workbench.ts";
import { WindowFrame } from "#renderer/ui/WindowFrame.tsx";
import { about } from "#windows/about.ts";
import type { OpenedWith } from "#windows/contract.ts";

import css from "#pages/about/About.module.css";

const workbench = workbenchOf(about);

const stored = (key: SettingKey) => textOf(localStore.get(key));

/** What the maker's support asks for. What is not known yet is left out. */
export function About() {
  const [machine, setMachine] = useState<OpenedWith<typeof about>>({});
  useEffect(() => {
    void workbench.opened.then(setMachine);
  }, []);
  const card = stored(StoreKey.CURRENT_GPU);
  const facts = {
    "应用版本：": `V${appInfo.version}${isPre() ? "(pre)" : ""}`,
    "SDK 版本：": stored(StoreKey.LIVE_SDK_VERSION),
    "用户：": stored(StoreKey.LOGIN_ID),
    "CPU 型号：": machine.cpuName,
    // where there is none, the engine names what draws in its place
    "GPU 型号：": card && card === machine.cpuName ? "无，画面由 CPU 绘制" : card,
    "内存：": machine.totalMemory && `${(machine.totalMemory / 2 ** 30).toFixed(1)} GB`,
    "系统架构：": machine.architecture,
  };
  return (
    <WindowFrame>
      <dl className={css.facts}>
        {Object.entries(facts).map(
          ([name, value]) =>
            value && (
              <div key={name}>
                <dt>{name}</dt>
                <dd>{value}</dd>
              </div>
            ),
        )}
      </dl>
    </WindowFrame>
  );
}

import { Button, Textarea, TextInput, UnstyledButton } from "@mantine/core";
import { ArrowCounterClockwiseIcon } from "@phosphor-icons/react";
import { type KeyboardEvent, useRef, useState } from "react";

import { DialogResult } from "#common/dialogResult.ts";
import { IpcChannel } from "#common/ipcChannel.ts";
import { effectiveShortcuts, type ShortcutActionId } from "#common/shortcuts.ts";
import { StoreKey } from "#common/storeKey.ts";
import { bindKey, type OwnKeys, restoreKey } from "#pages/shortcutSettings/bindings.ts";
import { shortcutOf } from "#renderer/base/keyNames.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";
import { reasonToStay } from "#renderer/base/reasonToStay.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { shortcutStore } from "#renderer/base/stores.ts";
import { clickLog } from "#renderer/ui/clickLog.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import { IconButton } from "#renderer/ui/IconButton.tsx";
import { toast } from "#renderer/ui/toast.tsx";
import { WindowFrame } from "#renderer/ui/WindowFrame.tsx";

import css from "#pages/shortcutSettings/ShortcutSettings.module.css";

const logged = clickLog("shortcut-setting");

/** The workbench's keys. It binds them once, when it starts. */
export function ShortcutSettings() {
  const [own, setOwn] = useState(readOwn);
  const [isChanged, setChanged] = useState(false);
  const [asksForMore, setAsksForMore] = useState(false);

  const take = (next: OwnKeys | "taken" | undefined, isNews = true) => {
    if (!next) return;
    if (next === "taken") {
      toast.error("不能重复设置相同快捷键", { seconds: 1 });
      return;
    }
    shortcutStore.set(StoreKey.CUSTOM_SHORTCUTS, next);
    setOwn(next);
    setChanged(true);
    if (isNews) toast.success("设置成功，应用重启后生效", { seconds: 1 });
  };

  if (asksForMore)
    return (
      <WindowFrame>
        <Advice onEnd={() => setAsksForMore(false)} />
      </WindowFrame>
    );
  return (
    <WindowFrame>
      <main className={css.list}>
        {Object.entries(effectiveShortcuts(own)).map(([action, { name, shortcut }]) => {
          const id = action as ShortcutActionId;
          return (
            <div key={id} className={css.row}>
              <span className="grow cut">{name}</span>
              <KeyField
                label={name}
                value={shortcut}
                onPress={(key) => take(bindKey(own, id, key))}
              />
              <IconButton
                icon={ArrowCounterClockwiseIcon}
                label="恢复默认快捷键"
                onClick={() => take(restoreKey(own, id), false)}
                {...logged("restore", id, name)}
              />
            </div>
          );
        })}
      </main>
      <footer className={css.footer}>
        <UnstyledButton className="grow label" onClick={() => setAsksForMore(true)}>
          更多快捷键点位申请 &gt;
        </UnstyledButton>
        {isChanged && (
          <>
            <span className="label">重启后生效</span>
            <Button variant="filled" onClick={() => void restart()}>
              立即重启
            </Button>
          </>
        )}
      </footer>
    </WindowFrame>
  );
}

const readOwn = () => shortcutStore.get(StoreKey.CUSTOM_SHORTCUTS) ?? {};

async function restart(): Promise<void> {
  const refusal = reasonToStay(); // the new start would take his picture from the viewers
  if (refusal) {
    toast.error(refusal, { seconds: 3 });
    return;
  }
  const answer = await confirm({ content: "确定重启应用么？", okText: "重启", showCancel: true });
  if (answer === DialogResult.confirm) tellMain(IpcChannel.APP_RELAUNCH);
}

/** Shows a key and takes the next one that is pressed and let go in it. */
function KeyField(props: { label: string; value: string; onPress(key: string): void }) {
  /** What is held down now. The first key that is let go ends it: the others were part of it. */
  const held = useRef<string>(undefined);
  const press = (event: KeyboardEvent) => {
    if (event.key === "Tab") return; // the way to the next field
    event.preventDefault();
    if (!event.repeat) held.current = shortcutOf(event);
  };
  const letGo = () => {
    const key = held.current;
    held.current = undefined;
    if (key) props.onPress(key);
  };
  return (
    <TextInput
      w={140}
      readOnly
      aria-label={props.label}
      placeholder="设置快捷键"
      value={props.value}
      onKeyDown={press}
      onKeyUp={letGo}
      onBlur={() => {
        held.current = undefined;
      }}
    />
  );
}

/** A wish for a further key. It reaches the maker with the log. */
function Advice({ onEnd }: { onEnd(): void }) {
  const [text, setText] = useState("");
  const submit = () => {
    rendererLogger.info("[ShortcutAdvice]", text);
    onEnd();
  };
  return (
    <main className={css.advice}>
      其他快捷键点位，请在此说明使用场景并提交，我们会尽快支持
      <Textarea
        autoFocus
        maxLength={100}
        rows={5}
        placeholder="请说明快捷键使用场景"
        value={text}
        onChange={(event) => setText(event.currentTarget.value)}
      />
      <div>
        <Button onClick={onEnd}>取消</Button>
        <Button variant="filled" onClick={submit}>
          提交
        </Button>
      </div>
    </main>
  );
}

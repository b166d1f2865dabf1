import { Button, CloseButton, TextInput } from "@mantine/core";
import { MagnifyingGlassIcon } from "@phosphor-icons/react";
import { type ReactNode, useEffect, useRef, useState } from "react";

import { StoreKey } from "#common/storeKey.ts";
import { textOf } from "#common/text.ts";
import { linkmicApi } from "#gateway/client/api/linkmicApi.ts";
import { applyHotStreamPushUserId, type ListedHost } from "#pages/linkmicList/hotStreamUser.ts";
import { reasonOf } from "#pages/linkmicList/workbench.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { clickLog } from "#renderer/ui/clickLog.ts";
import { toast } from "#renderer/ui/toast.tsx";

import css from "#pages/linkmicList/LinkmicList.module.css";

const TYPING_ENDS = 1000;

/**
 * A box for a host's name or room, and whom it has found; nothing while nobody is searched for. `isKept`:
 * the next window begins with what was searched for last.
 */
export function useHostSearch(
  isKept = true,
): [box: ReactNode, found: readonly ListedHost[] | undefined] {
  const [text, setText] = useState(() =>
    isKept ? textOf(localStore.get(StoreKey.LINK_MIC_LAST_CALL_ROOMID)) : "",
  );
  const [found, setFound] = useState<readonly ListedHost[]>();
  const typing = useRef<ReturnType<typeof setTimeout>>(undefined);
  /** Only the newest search counts. */
  const turn = useRef(0);
  useEffect(() => () => clearTimeout(typing.current), []);

  const search = async (userNick: string, isAsked: boolean) => {
    clearTimeout(typing.current);
    const own = ++turn.current;
    if (userNick === "") {
      setFound(undefined);
      return;
    }
    try {
      const { result } = await linkmicApi.getSpecificUser({ userNick });
      if (own !== turn.current) return;
      setFound(applyHotStreamPushUserId(result));
      if (isKept) localStore.set(StoreKey.LINK_MIC_LAST_CALL_ROOMID, userNick);
    } catch (error) {
      rendererLogger.info("[linkmic]getSpecificUser fail", error);
      if (isAsked) toast.error(`错误：${reasonOf(error)}`);
    }
  };
  const type = (value: string) => {
    setText(value);
    clearTimeout(typing.current);
    if (value.trim() === "") void search("", false);
    else typing.current = setTimeout(() => void search(value.trim(), false), TYPING_ENDS);
  };

  const box = (
    <form
      className={css.search}
      onSubmit={(event) => {
        event.preventDefault();
        void search(text.trim(), true);
      }}
    >
      <TextInput
        className="grow"
        aria-label="搜索主播"
        placeholder="请输入主播昵称或房间ID"
        leftSection={<MagnifyingGlassIcon size={18} />}
        rightSection={
          text !== "" && <CloseButton size="sm" aria-label="清除" onClick={() => type("")} />
        }
        value={text}
        onChange={(event) => type(event.currentTarget.value)}
      />
      <Button type="submit" {...clickLog("linkmic-list")("AnchorSearch__souSuo", "souSuo", "搜索")}>
        搜索
      </Button>
    </form>
  );
  return [box, found];
}

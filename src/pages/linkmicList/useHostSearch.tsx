import { Button, CloseButton, TextInput } from "@mantine/core";
import { MagnifyingGlassIcon } from "@phosphor-icons/react";
import { type ReactNode, useEffect, useRef, useState } from "react";

import { StoreKey } from "#common/storeKey.ts";
import { textOf } from "#common/text.ts";
import { linkmicApi } from "#gateway/client/api/linkmicApi.ts";
import { applyHotStreamPushUserId, type ListedHost } from "#pages/linkmicList/hotStreamUser.ts";
import { reasonOf } from "#pages/linkmicList/workbench.ts";
import { localStore } from "#renderer/base/stores.ts";
import { clickLog } from "#renderer/ui/clickLog.ts";
import { Fetching } from "#renderer/ui/fetching.ts";

import css from "#pages/linkmicList/LinkmicList.module.css";

const TYPING_ENDS = 1000;

/**
 * A box for a host's name or room, and whom it has found; nothing while nobody is searched for. `isKept`:
 * the next window begins with what was searched for last.
 */
export function useHostSearch(
  isKept = true,
): [box: ReactNode, found: Fetching<readonly ListedHost[]> | undefined] {
  const [text, setText] = useState(() =>
    isKept ? textOf(localStore.get(StoreKey.LINK_MIC_LAST_CALL_ROOMID)) : "",
  );
  const [found, setFound] = useState<Fetching<readonly ListedHost[]>>();
  const typing = useRef<ReturnType<typeof setTimeout>>(undefined);
  const wanted = useRef("");
  useEffect(() => () => clearTimeout(typing.current), []);

  const search = (userNick: string) => {
    clearTimeout(typing.current);
    wanted.current = userNick;
    if (userNick === "") {
      setFound(undefined);
      return;
    }
    const next = new Fetching(
      "[linkmic]getSpecificUser fail",
      async () => {
        const { result } = await linkmicApi.getSpecificUser({ userNick });
        if (isKept && wanted.current === userNick)
          localStore.set(StoreKey.LINK_MIC_LAST_CALL_ROOMID, userNick);
        return applyHotStreamPushUserId(result);
      },
      (error) => `错误：${reasonOf(error)}`,
    );
    setFound(next);
    void next.load();
  };
  const type = (value: string) => {
    setText(value);
    clearTimeout(typing.current);
    if (value.trim() === "") search("");
    else typing.current = setTimeout(() => search(value.trim()), TYPING_ENDS);
  };

  const box = (
    <form
      className={css.search}
      onSubmit={(event) => {
        event.preventDefault();
        search(text.trim());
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
        onChange={({ currentTarget: { value }, nativeEvent }) => {
          // half-composed letters are nobody's name
          if ((nativeEvent as InputEvent).isComposing) setText(value);
          else type(value);
        }}
        onCompositionStart={() => clearTimeout(typing.current)}
        onCompositionEnd={(event) => type(event.currentTarget.value)}
      />
      <Button type="submit" {...clickLog("linkmic-list")("AnchorSearch__souSuo", "souSuo", "搜索")}>
        搜索
      </Button>
    </form>
  );
  return [box, found];
}

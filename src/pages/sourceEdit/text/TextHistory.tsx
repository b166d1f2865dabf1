/*
 * Shows the kept texts page by page and lets the host edit, delete or apply each. Pages come
 * through historyManager, either when the list is scrolled near its end or by the button below it.
 * Editing leaves the text in the cache for the editor, while applying sends it to the source being
 * edited. A deletion shifts the later texts, so the last page is then fetched again.
 */
import { Button, Loader } from "@mantine/core";
import {
  ClockCounterClockwiseIcon,
  PencilSimpleIcon,
  PlusIcon,
  TrashIcon,
} from "@phosphor-icons/react";
import { useCallback, useEffect, useState } from "react";

import type { TextMaterial } from "#gateway/protocol/calls/textMaterial.ts";
import { cachedTextOf, historyManager } from "#pages/sourceEdit/text/historyManager.ts";
import { FAILED } from "#pages/sourceEdit/text/TextEditor.tsx";
import { textEditorTracker } from "#pages/sourceEdit/text/textEditorTracker.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { Cut } from "#renderer/ui/Cut.tsx";
import { Empty, Failed } from "#renderer/ui/Empty.tsx";
import { GhostBlock, Ghosts } from "#renderer/ui/Fetched.tsx";
import { IconButton } from "#renderer/ui/IconButton.tsx";
import { toast } from "#renderer/ui/toast.tsx";

import css from "#pages/sourceEdit/text/text.module.css";

interface Shown {
  texts: readonly TextMaterial[];
  /**
   * The last page that is here in full, 0 before the first; the next one to load is always this
   * plus one.
   */
  page: number;
  hasMore: boolean;
}

/** The host's kept texts, the last one first. */
export function TextHistory() {
  const [shown, setShown] = useState<Shown>({ texts: [], page: 0, hasMore: true });
  const [state, setState] = useState<"loading" | "failed" | "ready">("loading");

  // Depends on nothing, so its identity is stable and the effect below loads the first page only
  // once per mount.
  const fetchPage = useCallback((page: number) => {
    historyManager.loadTextHistoryPage(page).then(
      ({ data, hasMore }) => {
        // Page 1 replaces the list, while later pages are appended without the ids already there.
        setShown(({ texts }) => ({ texts: page === 1 ? data : added(texts, data), page, hasMore }));
        setState("ready");
      },
      (failure: unknown) => {
        rendererLogger.error("loadTextHistoryPage error: ", failure);
        // The shown texts and page stay untouched, so a retry asks for the same page again.
        setState("failed");
      },
    );
  }, []);
  useEffect(() => fetchPage(1), [fetchPage]);
  // The first load goes straight to fetchPage, as the state starts out as loading anyway.
  const load = (page: number) => {
    setState("loading");
    fetchPage(page);
  };

  const remove = async (text: TextMaterial) => {
    // The list changes only after the service has confirmed the deletion.
    if (!(await attempt(() => historyManager.delete(text.id)))) return;
    // Say 40 of 45 texts are here, page 2. After a deletion, text 41 stands in place 40, still on
    // page 2. The page is set back to 1 and page 2 is loaded again; 19 of its texts are known by
    // their ids, and only text 41 is appended.
    const { page, hasMore } = shown;
    // the next text has moved up into this page: it is the one to load next, also after a failure
    setShown(({ texts }) => ({
      texts: texts.filter((one) => one !== text),
      page: page - 1,
      hasMore,
    }));
    // With no more texts at the service, nothing can have moved up and the list is complete as it
    // is.
    if (hasMore) load(page);
  };

  // Only a list without any text gives way to the full-size failure or placeholder. Once texts are
  // here they stay, and a failure shows in the button below them.
  if (shown.page === 0 && shown.texts.length === 0 && state !== "ready")
    return state === "failed" ? (
      <Failed onRetry={() => load(1)}>{FAILED}</Failed>
    ) : (
      <Ghosts count={5} className={css.list}>
        <GhostBlock height={52} />
      </Ghosts>
    );
  if (state === "ready" && shown.texts.length === 0)
    return <Empty sign={ClockCounterClockwiseIcon}>暂无历史记录</Empty>;
  return (
    <ul
      className={css.list}
      onScroll={({ currentTarget: { scrollTop, clientHeight, scrollHeight } }) => {
        // With 1000 pixels of content in a 400 pixel list, loading begins beyond a scrollTop of
        // 520. The ready state is required so that further scroll events neither ask for the same
        // page twice nor repeat a failed request by themselves.
        const isNearEnd = scrollTop + clientHeight > scrollHeight - 80;
        if (isNearEnd && shown.hasMore && state === "ready") load(shown.page + 1);
      }}
    >
      {shown.texts.map((text) => (
        <li key={text.id} className={css.entry}>
          <Cut className="grow">{text.content}</Cut>
          <IconButton
            icon={PencilSimpleIcon}
            label="编辑"
            size="sm"
            onClick={() => {
              textEditorTracker.sendClk({ eventId: "HISTORY_EDIT" });
              // The id travels with the text, so an editor that takes it over updates this entry.
              // The call also emits the event that closes the history.
              historyManager.saveCache(cachedTextOf(text));
            }}
          />
          <IconButton icon={TrashIcon} label="删除" size="sm" onClick={() => void remove(text)} />
          <Button
            leftSection={<PlusIcon size={16} weight="bold" />}
            onClick={() => void apply(text)}
          >
            添加至画布
          </Button>
        </li>
      ))}
      {state === "loading" && (
        <li className={css.more}>
          <Loader />
        </li>
      )}
      {state !== "loading" && shown.hasMore && (
        <li className={css.more}>
          <Button variant="subtle" onClick={() => load(shown.page + 1)}>
            {state === "failed" ? "加载失败，重试" : "加载更多"}
          </Button>
        </li>
      )}
    </ul>
  );
}

async function apply(text: TextMaterial): Promise<void> {
  textEditorTracker.sendClk({ eventId: "HISTORY_APPLY" });
  // Without a source being edited, historyManager answers false, and the host sees the failure
  // message.
  const isDone = await attempt(() => historyManager.apply(cachedTextOf(text)));
  if (isDone) toast.success("已添加至画布");
}

/** A text that was changed meanwhile stands on the earlier page already. */
function added(texts: readonly TextMaterial[], page: readonly TextMaterial[]) {
  return [...texts, ...page.filter(({ id }) => !texts.some((text) => text.id === id))];
}

/** The host hears of what did not work. */
async function attempt(step: () => Promise<boolean>): Promise<boolean> {
  // A false answer and a rejection both end as a message and false. Nothing is thrown on to the
  // callers, which is why the click handlers can ignore the promise.
  try {
    if (await step()) return true;
    toast.error(FAILED);
  } catch (failure) {
    toast.error((typeof failure === "string" && failure) || FAILED);
    rendererLogger.error("text history error: ", failure);
  }
  return false;
}

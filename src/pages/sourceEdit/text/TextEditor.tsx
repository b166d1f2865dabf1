/*
 * Lets the host write and style one text, keeps it at the service and puts it on the canvas.
 * Opening takes the text from the cache that historyManager holds, else from the workbench, and
 * shows it as the format state. Each edit makes a new format object, and while that differs from
 * the saved one it is written back to the cache. Saving goes through historyManager, which knows
 * the id of the kept text; applying saves first and sends the whole text to the source only after
 * that.
 */
import { Button } from "@mantine/core";
import { ClockCounterClockwiseIcon } from "@phosphor-icons/react";
import { useEffect, useState } from "react";

import { textOf } from "#common/text.ts";
import { logged } from "#pages/sourceEdit/logged.ts";
import { useSourceEdit } from "#pages/sourceEdit/sourceEditStore.ts";
import { historyManager } from "#pages/sourceEdit/text/historyManager.ts";
import { textEditorTracker } from "#pages/sourceEdit/text/textEditorTracker.ts";
import {
  fromNativeTextSettings,
  TEXT_FORMAT_DEFAULTS,
  type TextFormat,
  toNativeTextSettings,
} from "#pages/sourceEdit/text/textFormat.ts";
import { TextToolbar } from "#pages/sourceEdit/text/TextToolbar.tsx";
import { workbench } from "#pages/sourceEdit/workbench.ts";
import { MediaEventBus } from "#renderer/base/buses.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { reportCostReduction } from "#renderer/base/reportCostReduction.ts";
import { toast } from "#renderer/ui/toast.tsx";

import css from "#pages/sourceEdit/text/text.module.css";

/** A longer text is kept whole; the figure beside it only turns warm. */
const COMFORTABLE_LENGTH = 50;
/**
 * Shown when a failure brings no text of its own; the history list uses it too.
 */
export const FAILED = "网络异常，请稍后重试";

/** Writes a text source. Nothing reaches the canvas that the service has not kept. */
export function RichTextEditor() {
  const { page, beforeClose } = useSourceEdit();
  const { sourceId } = page;
  const [format, setFormat] = useState<TextFormat>(TEXT_FORMAT_DEFAULTS);
  // Compared with the format by identity, not by content. Both start as the same object, so
  // nothing counts as unsaved before the first edit or load.
  const [saved, setSaved] = useState(format);
  const [busy, setBusy] = useState<"loading" | "saving" | "applying" | undefined>("loading");

  useEffect(() => {
    // An answer that arrives after the editor has gone or moved to another source must not
    // overwrite what is shown then.
    let isShown = true;
    textEditorTracker.sendPV();
    // Must come before loadText, because getCache hands out a text only if it was left for this
    // very source.
    historyManager.sourceId = sourceId;
    void loadText(sourceId).then(({ format: loaded, isUnsaved }) => {
      // If nothing was typed, the format becomes the loaded object itself and equals the saved
      // one. If "c" was typed while "ab" was loading, a new object with "abc" arises and counts as
      // unsaved. After a failed load both stay as they are.
      if (!isShown) return;
      // the host may have begun to write meanwhile
      if (loaded)
        setFormat(({ text }) => (text ? { ...loaded, text: loaded.text + text } : loaded));
      // A text from the cache was never saved in this state, so the saved format keeps its old
      // object and the text goes on counting as unsaved.
      if (loaded && !isUnsaved) setSaved(loaded);
      setBusy(undefined);
    });
    return () => {
      isShown = false;
    };
  }, [sourceId]);

  const length = format.text.split("\n").join(" ").length;
  const isEmpty = format.text.trim() === ""; // the service keeps no such text
  const isLoading = busy === "loading";
  // Typing a letter and deleting it again still leaves the text unsaved, since each change makes a
  // new object.
  const isUnsaved = format !== saved && !isEmpty;
  // Waits for loading to end, because the text is cached together with the textId that loading
  // finds out. A text that is saved or blank takes its cached copy away.
  useEffect(() => {
    if (isLoading) return;
    if (isUnsaved) historyManager.keepUnsaved(toNativeTextSettings(format));
    else historyManager.dropUnsaved();
  }, [format, isLoading, isUnsaved]);
  // The same function reference is added and deleted, so the entry is found again. Unmounting only
  // takes the hook away and drops no text: that is how unsaved writing survives a change to
  // another element.
  useEffect(() => {
    beforeClose.add(historyManager.dropUnsaved);
    return () => void beforeClose.delete(historyManager.dropUnsaved);
  }, [beforeClose]);

  const change = (changes: Partial<TextFormat>) => {
    rendererLogger.info("handleFormat: ", changes);
    setFormat((shown) => ({ ...shown, ...changes }));
  };
  // The format is the one of the render in which the button was clicked. What is typed during the
  // request makes a newer object and so stays unsaved. The run has to answer false rather than
  // reject, or busy would never be cleared.
  const during = (step: "saving" | "applying", run: () => Promise<boolean>) => async () => {
    setBusy(step);
    if (await run()) setSaved(format);
    setBusy(undefined);
  };
  const openHistory = () => {
    const features = toNativeTextSettings(format);
    // Comes before the open event because saveCache itself emits CLOSE_TEXT_HISTORY; the other way
    // round, the close would follow the open.
    historyManager.saveCache({ content: features.text, features });
    MediaEventBus.emit("OPEN_TEXT_HISTORY");
  };

  return (
    <div className={css.editor}>
      <TextToolbar format={format} onChange={change} />
      <div className={css.sheet} style={{ "--background": format.backgroundColor }}>
        <textarea
          aria-label="文本"
          placeholder="输入文本"
          spellCheck={false}
          autoFocus
          value={format.text}
          style={{
            fontFamily: `"${format.fontFamily}", "Noto Sans CJK SC"`,
            fontSize: format.fontSize,
            fontWeight: format.bold ? "bold" : "normal",
            fontStyle: format.italic ? "italic" : "normal",
            textDecoration: format.underline ? "underline" : "none",
            textAlign: format.align as "left",
            color: format.color,
          }}
          onChange={({ currentTarget: { value: text } }) =>
            setFormat((shown) => ({ ...shown, text }))
          }
          {...logged("RichTextEditor__editor-content")}
        />
        <span className={css.count} data-long={length > COMFORTABLE_LENGTH || undefined}>
          {length}/{COMFORTABLE_LENGTH}
        </span>
      </div>
      <footer className={css.footer}>
        <Button
          variant="subtle"
          color="gray"
          leftSection={<ClockCounterClockwiseIcon size={18} />}
          disabled={busy !== undefined}
          onClick={openHistory}
          {...logged("RichTextEditor__liShiJiLu", "liShiJiLu", "历史记录")}
        >
          历史记录
        </Button>
        <span className="grow" />
        <Button
          loading={busy === "saving"}
          disabled={busy !== undefined || isEmpty}
          onClick={during("saving", () => saveTextHistory(sourceId, format))}
          {...logged("RichTextEditor__jinBaoCun", "jinBaoCun", "仅保存")}
        >
          仅保存
        </Button>
        <Button
          variant="filled"
          loading={busy === "applying"}
          disabled={busy !== undefined || isEmpty}
          onClick={during("applying", () => updateTextSourceSettings(sourceId, format))}
          {...logged("RichTextEditor__tianJiaZhiHuaBu", "tianJiaZhiHuaBu", "添加至画布")}
        >
          添加至画布
        </Button>
      </footer>
    </div>
  );
}

interface LoadedText {
  /**
   * Absent when the source's settings could not be read; the editor then keeps what it shows.
   */
  format?: TextFormat | undefined;
  isUnsaved?: boolean;
}

/** What was being written when this editor went, else what the source shows. */
async function loadText(sourceId: string): Promise<LoadedText> {
  // Reading takes the entry out of the store. The editor writes it back once loading has ended, as
  // the text still counts as unsaved.
  const cached = historyManager.getCache();
  if (cached) {
    // With the id restored, the next save updates that kept text; without one it creates a new
    // text.
    historyManager.textId = cached.id;
    return { format: fromNativeTextSettings(cached.features), isUnsaved: true };
  }
  try {
    const { settings } = await workbench.ask("GET_TEXT_SETTINGS", { sourceId });
    // An empty id becomes undefined, which makes the next save create a text.
    historyManager.textId = textOf(settings["serverTextId"]) || undefined;
    return { format: fromNativeTextSettings(settings) };
  } catch (error) {
    rendererLogger.error("GET_TEXT_SETTINGS error: ", error);
    return {};
  }
}

/**
 * Answers whether the service has kept the text, whatever becomes of the canvas. On success
 * historyManager holds the id, so a second save updates the same text.
 */
async function saveTextHistory(sourceId: string, format: TextFormat): Promise<boolean> {
  textEditorTracker.sendClk({ eventId: "SAVE" });
  const features = toNativeTextSettings(format);
  rendererLogger.info("saveTextHistory: ", features);
  try {
    const serverTextId = await historyManager.edit({
      extendVal: JSON.stringify(features),
      content: features.text,
    });
    toast.success("添加成功，文字已保存至历史记录");
    const settings = JSON.stringify({ serverTextId });
    // Only the id goes to the source here, not the text. Nobody waits for it, and a failure is
    // merely logged, because the text itself is kept by now.
    showText(sourceId, settings).catch((error: unknown) =>
      rendererLogger.error("CREATE_TEXT_SOURCE error: ", error),
    );
    return true;
  } catch (failure) {
    // A failure that is a non-empty string is shown as it is; an Error or anything else gives the
    // general message.
    toast.error((typeof failure === "string" && failure) || FAILED);
    rendererLogger.error("historyManager edit error: ", failure);
    return false;
  }
}

function showText(sourceId: string, settings: string): Promise<boolean> {
  rendererLogger.info("updateTextSourceConfig", settings);
  return workbench.ask("CREATE_TEXT_SOURCE", { sourceId, settings });
}

/**
 * If the canvas step fails, the answer is false although the service has the text. Pressing the
 * button again then updates that entry instead of adding another.
 */
async function updateTextSourceSettings(sourceId: string, format: TextFormat): Promise<boolean> {
  if (!(await saveTextHistory(sourceId, format))) return false;
  textEditorTracker.sendClk({ eventId: "APPLY" });
  reportCostReduction({ mainType: "make", subType: "textSource", extraInfo: "1" });
  const settings = JSON.stringify(toNativeTextSettings(format));
  // A rejection is turned into false, so it ends in the same message as a refusal by the
  // workbench.
  const isDone = await showText(sourceId, settings).catch((error: unknown) => {
    rendererLogger.error("CREATE_TEXT_SOURCE error: ", error);
    return false;
  });
  if (!isDone) toast.error(FAILED);
  return isDone;
}

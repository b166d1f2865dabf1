/*
 * Mirrors the words about a stream into a toast that stays and a dialog that appears after a
 * delay, by means of two MobX reactions. LossDialog has at most one dialog, either waiting on its
 * timer or shown. The returned function ends both reactions and withdraws the dialog.
 */
import { compareStructural, reaction } from "mobx";

import { DialogResult } from "#common/dialogResult.ts";
import { steadyNow } from "#common/steadyNow.ts";
import { confirm, dialogStore } from "#renderer/ui/dialogStore.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { PUSH_NOTICE } from "#streaming/live/session/pushNotice.ts";
import { pushTrouble, streamWords } from "#streaming/state/streamWords.ts";
import type { StreamWords } from "#streaming/state/wordsOfStream.ts";

const NOTICE = { key: "stream", ...PUSH_NOTICE };

/** Says over everything what the host cannot see otherwise, for as long as it is so. Returns what ends it. */
export function tellOfStream(): () => void {
  const dialog = new LossDialog();
  const ends = [
    reaction(
      () => streamWords().notice,
      (text) =>
        text === undefined ? toast.close(NOTICE.key) : toast.error(text, { ...NOTICE, seconds: 0 }),
    ),
    reaction(
      () => streamWords().dialog,
      (wanted) => dialog.follow(wanted),
      { equals: compareStructural },
    ),
  ];
  return () => {
    for (const end of ends) end();
    dialog.follow(undefined);
  };
}

/** One at a time: a bad line would pile up one on the other. */
class LossDialog {
  #due: ReturnType<typeof setTimeout> | undefined;
  #shown: { readonly text: string; readonly timestamp: number } | undefined;

  follow(wanted: StreamWords["dialog"]): void {
    // Whatever was still waiting is dropped first, so a text that has been replaced or withdrawn
    // does not appear later.
    clearTimeout(this.#due);
    // A shown dialog with the same text stays open, even when the wanted start time has changed.
    if (this.#shown && this.#shown.text !== wanted?.text) {
      dialogStore.hideConfirm(DialogResult.close, this.#shown.timestamp);
      this.#shown = undefined;
    }
    if (!wanted) pushTrouble.loss = undefined;
    else if (!this.#shown)
      this.#due = setTimeout(() => void this.#show(wanted.text), wanted.from - steadyNow());
  }

  async #show(text: string): Promise<void> {
    const timestamp = Date.now();
    // Set before the wait for an answer, so that follow can meanwhile find the dialog and close it
    // by its timestamp.
    this.#shown = { text, timestamp };
    const words = { content: text, okText: "我知道了" };
    const answer = await confirm({ ...words, closable: false, order: 999, timestamp });
    // When follow has closed it, #shown is already cleared and the next dialog may be due or
    // shown; the lines below would wipe out that newer state.
    if (answer === DialogResult.close) return; // it is over
    this.#shown = undefined;
    pushTrouble.loss = undefined;
  }
}

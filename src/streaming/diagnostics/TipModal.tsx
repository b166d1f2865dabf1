/*
 * Holds at most one finding and draws it as a dialog. Callers hand a tip to the store's show,
 * which takes or refuses it by rank; the observer component then renders whatever the store holds.
 * The timer, the close button and the fix button all end in the same close, which empties the
 * store.
 */
import { Button, Group, Modal, Text } from "@mantine/core";
import { InfoIcon, WarningCircleIcon } from "@phosphor-icons/react";
import { makeAutoObservable, observableRef } from "mobx";
import { observer } from "mobx-react-lite";

import { TipLevel } from "#common/exceptions.ts";

export interface ModalTip {
  readonly title: string;
  readonly content: string;
  readonly level: TipLevel;
  /** One that ranks higher takes its place. */
  readonly order: number;
  /** Seconds; 0: until the host closes it. */
  readonly duration: number;
  /**
   * Without it the dialog has only its close button.
   */
  readonly fix?: { readonly text: string; run(): void } | undefined;
  readonly closeText: string;
  /** What the analytics knows its buttons by. */
  readonly marks: { readonly fix: object; readonly close: object };
}

class TipModalStore {
  shown: ModalTip | undefined = undefined;
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    // The tip is kept by reference, so its own fields are not made observable. Binding lets close
    // be handed to setTimeout and onClose without losing the store.
    makeAutoObservable(this, { shown: observableRef }, { autoBind: true });
  }

  /** Says whether it is shown: the one on screen may matter as much. */
  show(tip: ModalTip): boolean {
    // A tie keeps the one on screen: with order 2 shown, another 2 is refused and a 3 replaces it.
    // On false the caller has to tell the finding some other way.
    if (this.shown && tip.order <= this.shown.order) return false;
    // Clears the timer of the replaced tip, which would otherwise close the new one too early.
    this.close();
    this.shown = tip;
    if (tip.duration > 0) this.#timer = setTimeout(this.close, tip.duration * 1000);
    return true;
  }

  close(): void {
    clearTimeout(this.#timer);
    this.shown = undefined;
  }
}

/** The page shows one finding at a time in a dialog. */
export const tipModal = new TipModalStore();

export const TipModal = observer(function TipModal() {
  const { shown } = tipModal;
  if (!shown) return null;
  const { title, content, level, fix, closeText, marks } = shown;
  const isError = level === TipLevel.ERROR;
  const Sign = isError ? WarningCircleIcon : InfoIcon;
  return (
    <Modal
      opened
      centered
      size={360}
      closeOnClickOutside={false}
      onClose={tipModal.close}
      title={
        <Group gap={8}>
          <Sign size={20} weight="fill" color={`var(--${isError ? "danger" : "warn"})`} />
          {title}
        </Group>
      }
    >
      <Text>{content}</Text>
      <Group justify="flex-end" mt={20} gap={8}>
        <Button variant="default" onClick={tipModal.close} {...marks.close}>
          {closeText}
        </Button>
        {fix && (
          <Button
            variant="filled"
            onClick={() => {
              fix.run();
              tipModal.close();
            }}
            {...marks.fix}
          >
            {fix.text}
          </Button>
        )}
      </Group>
    </Modal>
  );
});

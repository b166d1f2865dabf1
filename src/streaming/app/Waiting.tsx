/*
 * A modal that is open for as long as it is mounted: the cross, outside clicks and Escape are all
 * disabled, so only the parent can end it by no longer rendering it.
 */
import { Loader, Modal } from "@mantine/core";
import type { ReactNode } from "react";

/** The host can only wait. */
export function Waiting({ text, children }: { text: string; children?: ReactNode }) {
  return (
    <Modal
      size={240}
      withCloseButton={false}
      closeOnClickOutside={false}
      closeOnEscape={false}
      opened
      onClose={() => {}}
    >
      <div style={{ display: "grid", placeItems: "center", gap: 12, padding: 16 }}>
        <Loader />
        {text}
      </div>
      {children}
    </Modal>
  );
}

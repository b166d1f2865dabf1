/** The answer of a confirm dialog. */
export const DialogResult = {
  confirm: "confirm",
  cancel: "cancel",
  close: "close",
} as const;
export type DialogResult = (typeof DialogResult)[keyof typeof DialogResult];

/** Receiver of a toast push message; the host shows it for ANCHOR and ALL. */
export const ToastReceiver = {
  ANCHOR: "anchor",
  USER: "user",
  ALL: "all",
} as const;
export type ToastReceiver = (typeof ToastReceiver)[keyof typeof ToastReceiver];

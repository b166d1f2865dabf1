/** What a dialog is unless it says otherwise. */
export const DEFAULT_MODAL_PROPS = {
  okText: "确定",
  cancelText: "取消",
  closable: true,
  centered: false,
  mask: true,
  maskClosable: false,
} as const;

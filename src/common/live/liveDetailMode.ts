/** What happened to the live session, carried by the live-detail-changed message. */
export const LiveDetailMode = {
  EDIT: "edit",
  CANCEL: "cancel",
  CREATE: "create",
  SELECT: "select",
} as const;
export type LiveDetailMode = (typeof LiveDetailMode)[keyof typeof LiveDetailMode];

/** How the current live session was chosen. */
export const SchemaOpenType = {
  /** By the host. */
  NORMAL: "NORMAL",
  /** By a link. */
  AUTO: "AUTO",
  /** Opened, then chosen by a link. */
  OPEN_AND_AUTO: "OPEN_AND_AUTO",
} as const;
export type SchemaOpenType = (typeof SchemaOpenType)[keyof typeof SchemaOpenType];

/** What a link to the program asks for. */
export const SchemaType = {
  OPEN: "open",
  CHOICE: "choice-live",
  CHECK_LOGIN: "check-login",
} as const;
export type SchemaType = (typeof SchemaType)[keyof typeof SchemaType];

/** Makeup categories as the host reads them, and the names that their settings begin with. */
export const MAKEUP_KEYS = {
  口红: "Lipstick",
  眉毛: "Eyebrow",
  高光: "Highlight",
  腮红: "Blush",
} as const;

type MakeupKey = (typeof MAKEUP_KEYS)[keyof typeof MAKEUP_KEYS];
export type MakeupSettings = Record<`${MakeupKey}MaterialID` | `${MakeupKey}MaterialPath`, string> &
  Record<`${MakeupKey}Factor`, number>;

/** No material in any category. */
export function buildMakeupDefaults(): MakeupSettings {
  return Object.fromEntries(
    Object.values(MAKEUP_KEYS).flatMap((key) => [
      [`${key}MaterialID`, ""],
      [`${key}MaterialPath`, ""],
      [`${key}Factor`, 0.7],
    ]),
  ) as MakeupSettings;
}

/**
 * How AI decoration follows the service's updates (stored in AI_DECORATE_TRIGGER_TYPE; updates are
 * ignored for HAND_MOVE).
 */
export const AiDecorateTriggerType = {
  MARK_AUTO: "markAuto",
  HAND_MOVE: "handMove",
} as const;
export type AiDecorateTriggerType =
  (typeof AiDecorateTriggerType)[keyof typeof AiDecorateTriggerType];

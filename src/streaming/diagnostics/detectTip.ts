import type { DetectFinding } from "#common/diagnosis/findings.ts";

/** By kind, as the service words them; each placeholder takes the next name. */
export type DetectTips = Readonly<Partial<Record<string, { desc?: string }>>>;

/** What the host reads about a finding; empty for one without words. */
export function buildDetectTipText(
  tips: DetectTips,
  { tipType, args }: Pick<DetectFinding, "tipType" | "args">,
): string {
  const names = [...(args?.names ?? [])];
  return tips[tipType]?.desc?.replaceAll("{PLACE_HOLDER}", () => names.shift() ?? "") ?? "";
}

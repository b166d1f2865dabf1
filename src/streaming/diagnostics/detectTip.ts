/** A finding before the live: its kind, and what it is about. */
export interface DetectFinding {
  tipType: string | number;
  args?: { names?: readonly string[] };
}

/** By kind, as the service words them; each placeholder takes the next name. */
export type DetectTips = Readonly<Record<string, { desc: string } | undefined>>;

/** What the host reads about a finding; empty for one without words. */
export function buildDetectTipText(tips: DetectTips, { tipType, args }: DetectFinding): string {
  const names = [...(args?.names ?? [])];
  return tips[tipType]?.desc.replaceAll("{PLACE_HOLDER}", () => names.shift() ?? "") ?? "";
}

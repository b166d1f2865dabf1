/** Carries out what a finding about the live advises, and says how it went; nothing can be mended yet. */
export const execOptimizeAction = (_finding: unknown): { content: string; success: boolean } => ({
  content: "操作失败，请稍后重试",
  success: false,
});

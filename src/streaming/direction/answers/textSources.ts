import { fieldsOf, isSameString } from "#common/text.ts";
import type { Font } from "#platform/media/protocol.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { sourceOf } from "#streaming/state/sourceOf.ts";
import { startedEngine } from "#streaming/state/startedEngine.ts";

/** What the editor of texts asks for. */

/** Offered before all others. */
const PREFERRED_FONTS = ["Quistal通用体", "微软雅黑"];

export const fontList = (installed: readonly string[] = []): readonly Font[] =>
  startedEngine().updateFontList([...PREFERRED_FONTS, ...installed]) ?? [];

/** Whether the source shows the text now. */
export function showText(request: { sourceId: string; settings: string }): boolean {
  const source = sourceOf(request);
  const settings = safeJsonParse(request.settings);
  if (!source || !settings) {
    rendererLogger.error("[text]no source or settings", request.sourceId);
    return false;
  }
  const { text } = fieldsOf(settings);
  if (typeof text === "string") source.setName(text || "文本");
  source.change(settings);
  return true;
}

export const textSettings = (request: { sourceId: string }) => ({
  settings: sourceOf(request)?.settings ?? {},
  fontList: fontList(),
});

export function installFonts(fonts: readonly Font[]) {
  const answers = startedEngine().installFontList(fonts) ?? [];
  const isDone = answers.length > 0 && answers.every(({ success }) => isSameString(success, true));
  if (!isDone) return { success: false };
  return { fontList: fontList(fonts.map(({ name }) => name)), success: true };
}

import { textMaterialApi } from "#gateway/client/api/textMaterialApi.ts";
import type { TextMaterial } from "#gateway/protocol/calls/textMaterial.ts";
import type { Settings } from "#pages/sourceEdit/sourceSettings.ts";
import { workbench } from "#pages/sourceEdit/workbench.ts";
import { MediaEventBus } from "#renderer/base/buses.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { sourceEditStore } from "#renderer/base/stores.ts";

/** A text on its way between the editor and the list of kept texts; it outlives the window. */
export interface CachedText {
  /** Of the kept text; none of one that is not kept yet. */
  id?: string | undefined;
  content: string;
  features: Settings;
}

const PAGE_SIZE = 20;

/** The host's kept texts, and which of them the edited source shows. */
export const historyManager = {
  sourceId: undefined as string | undefined,
  textId: undefined as string | undefined,

  async loadTextHistoryPage(pageNum = 1): Promise<{ data: TextMaterial[]; hasMore: boolean }> {
    const answer = await textMaterialApi.listTextMaterials({ pageNum, pageSize: PAGE_SIZE });
    const { list = [], currentPage, totalNum } = answer;
    return { data: list, hasMore: Number(currentPage) * PAGE_SIZE < Number(totalNum) };
  },

  /** Keeps the text under the id that it has, else under a new one. */
  async edit(fields: Pick<TextMaterial, "content" | "extendVal">): Promise<string> {
    const { textId } = historyManager;
    const { id } = textId
      ? await textMaterialApi.updateTextMaterial({ id: textId, ...fields })
      : await textMaterialApi.createTextMaterial(fields);
    historyManager.textId = id;
    return id;
  },

  async delete(id: string): Promise<boolean> {
    const answer = await textMaterialApi.deleteTextMaterial({ id });
    if (id === historyManager.textId) historyManager.textId = undefined;
    return Boolean(answer.id);
  },

  /** For the editor of the same source, which opens now or when the host comes back to it. */
  saveCache(record: CachedText): void {
    keep(record);
    MediaEventBus.emit("CLOSE_TEXT_HISTORY");
  },

  /** What was left for this source's editor; another source's stays where it is. */
  getCache(): CachedText | undefined {
    const kept = sourceEditStore.get("historyEditText") as
      | (CachedText & { sourceId?: string })
      | undefined;
    if (!kept || kept.sourceId !== historyManager.sourceId) return undefined;
    sourceEditStore.delete("historyEditText");
    return kept;
  },

  /** What the host is writing is there again when another element's editor has taken this one's place. */
  keepUnsaved(features: Settings & { text: string }): void {
    keep({ id: historyManager.textId, content: features.text, features });
  },

  /** It is saved, or the host has closed its editor. */
  dropUnsaved(): void {
    historyManager.getCache();
  },

  /** Puts a kept text on the canvas. */
  async apply(text: CachedText & { id: string }): Promise<boolean> {
    const { sourceId } = historyManager;
    if (!sourceId) return false;
    const settings = JSON.stringify({ ...text.features, serverTextId: text.id });
    const done = await workbench.ask("CREATE_TEXT_SOURCE", { sourceId, settings });
    if (done) keep(text);
    return done;
  },

  destroy(): void {
    historyManager.sourceId = undefined;
    historyManager.textId = undefined;
  },
};

function keep(record: CachedText): void {
  const { sourceId } = historyManager;
  sourceEditStore.set("historyEditText", { ...record, sourceId });
}

export function cachedTextOf({
  id,
  content,
  extendVal,
}: TextMaterial): CachedText & { id: string } {
  return { id, content, features: (safeJsonParse(extendVal) ?? { text: content }) as Settings };
}

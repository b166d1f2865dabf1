import { call } from "#gateway/protocol/call.ts";

/** A text that the host keeps. */
export interface TextMaterial {
  id: string;
  content: string;
  /** JSON text of how it looks. */
  extendVal: string;
}

type Fields = Pick<TextMaterial, "content" | "extendVal">;
const type = "text";

/** The host's texts at the service. */
export const textMaterialCalls = {
  listTextMaterials: call<
    { pageNum: number; pageSize: number },
    { list?: TextMaterial[]; currentPage?: number | string; totalNum?: number | string }
  >("vgate.orvessa.ovlive.portal.material.list.get", "1.0", {
    needs: ["pageNum", "pageSize"],
    fixed: { type },
  }),
  createTextMaterial: call<Fields, { id: string }>(
    "vgate.orvessa.ovlive.portal.material.create",
    "1.0",
    { needs: ["content", "extendVal"], fixed: { type, action: "create" } },
  ),
  updateTextMaterial: call<Fields & { id: string }, { id: string }>(
    "vgate.orvessa.ovlive.portal.material.update",
    "1.0",
    { needs: ["id"], fixed: { type, action: "update" } },
  ),
  deleteTextMaterial: call<{ id: string }, { id?: string }>(
    "vgate.orvessa.ovlive.portal.material.delete",
    "1.0",
    { needs: ["id"], fixed: { type } },
  ),
};

import { call } from "#gateway/protocol/call.ts";

/** What a saved template holds. */
export const TemplateKind = { MEIYAN: 1, SCENE_SYNCHRON: 2 } as const;
export type TemplateKind = (typeof TemplateKind)[keyof typeof TemplateKind];

export interface CustomTemplate {
  id: string;
  type: TemplateKind;
  name: string;
  /** The template's own content, mostly JSON text. */
  rule?: string;
  /** When it was made and last changed, in milliseconds since 1970. */
  gmtCreate?: number;
  gmtModified?: number;
}

/** The host's saved beauty and scene templates. */
export const customTemplateCalls = {
  createTemplate: call<
    { type: TemplateKind; name: string; rule: string },
    /** `result`: the new template's id. */
    CustomTemplate & { result?: string }
  >("vgate.orvessa.tolvar.anchor.custom.template.create", "1.0", {
    type: "post",
    needs: ["type", "name", "rule"],
  }),
  updateCommonTemplateReq: call<
    { id: string; type?: TemplateKind; name?: string; rule?: string },
    { result?: boolean }
  >("vgate.orvessa.tolvar.anchor.custom.template.update", "1.0", { type: "post", needs: ["id"] }),
  getCommonTemplateListReq: call<
    { type: TemplateKind; name?: string; pageNum: number; pageSize: number; needRule?: boolean },
    { data?: CustomTemplate[] }
  >("vgate.orvessa.tolvar.anchor.custom.template.list", "1.0", { needs: ["type"] }),
  getTemplate: call<{ id: string }, Partial<CustomTemplate>>(
    "vgate.orvessa.tolvar.anchor.custom.template.get",
    "1.0",
    { needs: ["id"] },
  ),
  /** `result` is a text. */
  deleteTemplate: call<{ id: string }, { result?: "true" | "false" }>(
    "vgate.orvessa.tolvar.anchor.custom.template.del",
    "1.0",
    { needs: ["id"] },
  ),
};

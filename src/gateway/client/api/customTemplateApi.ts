import { send, wrap } from "#gateway/client/api/wrappers.ts";
import { customTemplateCalls, type TemplateKind } from "#gateway/protocol/calls/customTemplate.ts";

const asText = (data: unknown) => (typeof data === "string" ? data : JSON.stringify(data));

/** The host's saved beauty and scene templates. */
export const customTemplateApi = {
  ...wrap(customTemplateCalls),

  /** `data` is kept as it is when it is text, else as JSON text. */
  createTemplate: ({ data, ...request }: { type: TemplateKind; name: string; data: unknown }) =>
    send(customTemplateCalls.createTemplate, { ...request, rule: asText(data) }),

  updateCommonTemplateReq: ({
    data,
    ...request
  }: {
    id: string;
    type?: TemplateKind;
    name?: string;
    rule?: string;
    data?: unknown;
  }) =>
    send(customTemplateCalls.updateCommonTemplateReq, {
      ...request,
      ...(data !== undefined && { rule: asText(data) }),
    }),

  getCommonTemplateListReq: ({
    pageNum = 1,
    pageSize = 20,
    noNeedRule,
    ...request
  }: {
    type: TemplateKind;
    name?: string;
    pageNum?: number;
    pageSize?: number;
    noNeedRule?: boolean;
  }) =>
    send(customTemplateCalls.getCommonTemplateListReq, {
      ...request,
      pageNum,
      pageSize,
      // the service reads it so
      ...(noNeedRule !== undefined && { needRule: noNeedRule }),
    }),
};

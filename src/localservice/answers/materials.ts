import { randomUUID } from "node:crypto";

import type { CustomTemplate } from "#gateway/protocol/calls/customTemplate.ts";
import type { TextMaterial } from "#gateway/protocol/calls/textMaterial.ts";
import { type Answers, Refusal } from "#localservice/answer.ts";
import { SavedState } from "#localservice/savedState.ts";

/** What hosts have saved, and the libraries that the service offers. */
export function materialAnswers(folder: string) {
  const saved = new SavedState<Record<string, CustomTemplate[]>>(folder, "templates", () => ({}));
  const templatesOf = (accountId: string) => saved.value[accountId] ?? [];
  const template = (accountId: string, id: string) => {
    const found = templatesOf(accountId).find((one) => one.id === id);
    if (!found) throw new Refusal("FAIL_BIZ_NOT_EXIST::模板不存在");
    return found;
  };

  const texts = new SavedState<Record<string, TextMaterial[]>>(folder, "texts", () => ({}));
  const textsOf = (accountId: string) => texts.value[accountId] ?? [];
  /** The text changed last stands first. One that was deleted while it was edited comes back. */
  const keepText = (accountId: string, { id, content, extendVal }: TextMaterial) =>
    texts.change((all) => {
      const others = textsOf(accountId).filter((text) => text.id !== id);
      all[accountId] = [{ id, content, extendVal }, ...others];
      return { id };
    });

  return {
    listTextMaterials: ({ pageNum, pageSize }, account) => ({
      list: textsOf(account.id).slice((pageNum - 1) * pageSize, pageNum * pageSize),
      currentPage: pageNum,
      totalNum: textsOf(account.id).length,
    }),
    createTextMaterial: (fields, account) => keepText(account.id, { ...fields, id: randomUUID() }),
    updateTextMaterial: (fields, account) => keepText(account.id, fields),
    deleteTextMaterial: ({ id }, account) =>
      texts.change((all) => {
        const left = textsOf(account.id).filter((text) => text.id !== id);
        const found = left.length < textsOf(account.id).length;
        all[account.id] = left;
        return found ? { id } : {};
      }),

    createTemplate: ({ type, name, rule }, account) =>
      saved.change((all) => {
        const created = { id: randomUUID(), type, name, rule };
        all[account.id] = [...templatesOf(account.id), created];
        return created;
      }),
    updateCommonTemplateReq: ({ id, type, name, rule }, account) =>
      saved.change(() => {
        const changed = template(account.id, id);
        if (type !== undefined) changed.type = type;
        if (name !== undefined) changed.name = name;
        if (rule !== undefined) changed.rule = rule;
        return {};
      }),
    getCommonTemplateListReq: ({ type, name, pageNum, pageSize, needRule }, account) => ({
      data: templatesOf(account.id)
        .filter((one) => one.type === type && (!name || one.name.includes(name)))
        .slice((pageNum - 1) * pageSize, pageNum * pageSize)
        .map(({ rule, ...rest }) => (needRule && rule !== undefined ? { ...rest, rule } : rest)),
    }),
    getTemplate: ({ id }, account) => ({ rule: template(account.id, id).rule ?? "" }),
    deleteTemplate: ({ id }, account) =>
      saved.change((all) => {
        const left = templatesOf(account.id).filter((one) => one.id !== id);
        const found = left.length < templatesOf(account.id).length;
        all[account.id] = left;
        return { result: found ? "true" : "false" };
      }),

    listMaterialCategories: { categoryList: [] },
    listMaterials: { materialList: [] },
    listOrvpaiCategories: { model: [] },
    listOrvpaiMaterials: { model: [] },
    gameTokenHeartbeat: ({ token }) => ({ token, heartbeatInterval: 30_000 }),
  } satisfies Answers;
}

import { randomUUID } from "node:crypto";

import type { CustomTemplate } from "#gateway/protocol/calls/customTemplate.ts";
import { Refusal } from "#localservice/answer.ts";
import { beautyTemplateText } from "#localservice/looks/beautyTemplate.ts";
import { SavedState } from "#localservice/savedState.ts";
import { subject } from "#localservice/subject.ts";

/** Templates that hosts have saved: beauty, for example. */
const templatesSubject = subject({
  title: "Templates",
  open({ folder }) {
    const saved = new SavedState<Record<string, CustomTemplate[]>>(folder, "templates", () => ({}));
    const templatesOf = (accountId: string) => saved.value[accountId] ?? [];
    const template = (accountId: string, id: string) => {
      const found = templatesOf(accountId).find((one) => one.id === id);
      if (!found) throw new Refusal("FAIL_BIZ_NOT_EXIST::模板不存在");
      return found;
    };

    return {
      answers: {
        createTemplate: ({ type, name, rule }, account) =>
          saved.change((all) => {
            const now = Date.now();
            const created = {
              id: randomUUID(),
              type,
              name,
              rule,
              gmtCreate: now,
              gmtModified: now,
            };
            all[account.id] = [...templatesOf(account.id), created];
            return { ...created, result: created.id };
          }),
        updateCommonTemplateReq: ({ id, type, name, rule }, account) =>
          saved.change(() => {
            const changed = template(account.id, id);
            if (type !== undefined) changed.type = type;
            if (name !== undefined) changed.name = name;
            if (rule !== undefined) changed.rule = rule;
            changed.gmtModified = Date.now();
            return { result: true };
          }),
        getCommonTemplateListReq: ({ type, name, pageNum, pageSize, needRule }, account) => ({
          data: templatesOf(account.id)
            .filter((one) => one.type === type && (!name || one.name.includes(name)))
            .slice((pageNum - 1) * pageSize, pageNum * pageSize)
            .map(({ rule, ...rest }) =>
              needRule && rule !== undefined ? { ...rest, rule } : rest,
            ),
        }),
        getTemplate: ({ id }, account) => ({ rule: "", ...template(account.id, id) }),
        deleteTemplate: ({ id }, account) =>
          saved.change((all) => {
            const left = templatesOf(account.id).filter((one) => one.id !== id);
            const found = left.length < templatesOf(account.id).length;
            all[account.id] = left;
            return { result: found ? "true" : "false" };
          }),

        fetchBeautyTemplates: { result: beautyTemplateText },
      },
    };
  },
});
export default templatesSubject;
declare module "#localservice/subject.ts" {
  interface Subjects {
    templates: typeof templatesSubject;
  }
}

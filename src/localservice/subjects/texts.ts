import { randomUUID } from "node:crypto";

import type { TextMaterial } from "#gateway/protocol/calls/textMaterial.ts";
import { SavedState } from "#localservice/savedState.ts";
import { subject } from "#localservice/subject.ts";

/** Texts that hosts have saved. */
const textsSubject = subject({
  title: "Texts",
  open({ folder }) {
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
      answers: {
        listTextMaterials: ({ pageNum, pageSize }, account) => ({
          list: textsOf(account.id).slice((pageNum - 1) * pageSize, pageNum * pageSize),
          currentPage: pageNum,
          totalNum: textsOf(account.id).length,
        }),
        createTextMaterial: (fields, account) =>
          keepText(account.id, { ...fields, id: randomUUID() }),
        updateTextMaterial: (fields, account) => keepText(account.id, fields),
        deleteTextMaterial: ({ id }, account) =>
          texts.change((all) => {
            const left = textsOf(account.id).filter((text) => text.id !== id);
            const found = left.length < textsOf(account.id).length;
            all[account.id] = left;
            return found ? { id } : {};
          }),
      },
    };
  },
});
export default textsSubject;
declare module "#localservice/subject.ts" {
  interface Subjects {
    texts: typeof textsSubject;
  }
}

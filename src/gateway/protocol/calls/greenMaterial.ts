import { call } from "#gateway/protocol/call.ts";

/** Where a background comes from; also what is asked for, all of them with an empty one. */
export type BackgroundOrigin = "" | "ai" | "custom" | "system";

/** A picture for behind a green screen. */
export interface Background {
  readonly id: string;
  readonly title: string;
  readonly url: string;
  readonly type: string;
  readonly generateSource: BackgroundOrigin;
  /** The goods that it was made for. */
  readonly itemId?: string | undefined;
}

/** JSON text both ways. */
interface Task {
  readonly request: string;
}
interface TaskAnswer {
  readonly result?: string;
}

const type = "background";
const SERVICE = "vgate.com.orvessa.vylncrc.service.greenScreen";
const MATERIAL = "vgate.orvessa.ovlive.portal.material";

/** Backgrounds of green screens, and keying that the service tunes from two pictures. */
export const greenMaterialCalls = {
  submitGreenScreenTask: call<Task, TaskAnswer>(`${SERVICE}.submitTask`, "1.0", {
    type: "post",
    needs: ["request"],
  }),
  getGreenScreenResult: call<Task, TaskAnswer>(`${SERVICE}.getResult`, "1.0", {
    needs: ["request"],
  }),
  listBackgrounds: call<
    { pageNum: number; pageSize: number; generateSource: BackgroundOrigin },
    { list?: Background[]; hasNext?: boolean | string }
  >(`${MATERIAL}.list.get`, "1.0", { fixed: { type } }),
  createBackground: call<Pick<Background, "title" | "url" | "generateSource">, { id: string }>(
    `${MATERIAL}.create`,
    "1.0",
    { needs: ["title", "url"], fixed: { type, action: "create" } },
  ),
  updateBackground: call<Background, { id: string }>(`${MATERIAL}.update`, "1.0", {
    needs: ["id"],
    fixed: { type, action: "update" },
  }),
};

import { wrap } from "#gateway/client/api/wrappers.ts";
import {
  type Background,
  type BackgroundOrigin,
  greenMaterialCalls,
} from "#gateway/protocol/calls/greenMaterial.ts";

const calls = wrap(greenMaterialCalls);

/** What the service answers about a task; every field is its own word. */
export interface GreenScreenAnswer {
  readonly success?: unknown;
  readonly model?: {
    readonly requestId?: string;
    /** Seconds. */
    readonly pollingTime?: number;
    readonly reqExpireTime?: number;
    readonly RetCode?: number;
    readonly Params?: object;
    readonly Quality?: { readonly ErrorMsg?: { readonly errorCode?: string } };
  };
}

/** Nothing when the service's text cannot be read. */
async function ask(
  call: (task: { request: string }) => Promise<{ result?: string }>,
  task: object,
): Promise<GreenScreenAnswer | undefined> {
  const { result = "" } = await call({ request: JSON.stringify(task) });
  try {
    return JSON.parse(result) as GreenScreenAnswer;
  } catch {
    return undefined;
  }
}

/** Backgrounds of green screens, and keying that the service tunes from two pictures. */
export const greenMaterialApi = {
  submitTask: (task: {
    userParams: string;
    transformInfo: string;
    imageUrl: string;
    outputImgUrl: string;
    userId: string;
  }) => ask(calls.submitGreenScreenTask, task),
  getResult: (task: { requestId: string; userId: string }) => ask(calls.getGreenScreenResult, task),
  listMaterials: (wish: { listType: BackgroundOrigin; pageNum?: number; pageSize?: number }) =>
    calls.listBackgrounds({
      pageNum: wish.pageNum ?? 1,
      pageSize: wish.pageSize ?? 30,
      generateSource: wish.listType,
    }),
  createMaterial: (material: { title: string; url: string; sourceType: BackgroundOrigin }) =>
    calls.createBackground({
      title: material.title,
      url: material.url,
      generateSource: material.sourceType,
    }),
  updateMaterial: (material: Background) => calls.updateBackground(material),
};

import { when } from "mobx";

import { toast } from "#renderer/ui/toast.tsx";
import { rootStore } from "#streaming/state/rootStore.tsx";

/** The host's scenes are there: a page that has just come back knows none yet. */
const isPictureThere = (): boolean => Boolean(rootStore().streaming.streamSdk?.scenes.length);

/** Else the host reads why nothing happens. */
export function mayChangePicture(): boolean {
  const may = isPictureThere();
  if (!may) toast.warning("画面正在恢复，请稍后再试", { key: "picture-comes-back" });
  return may;
}

/** At once, or as soon as there is a picture: for what nobody would say a second time. */
export const oncePictureIsThere =
  <Given extends readonly unknown[]>(act: (...given: Given) => unknown) =>
  (...given: Given): unknown =>
    isPictureThere() ? act(...given) : when(isPictureThere).then(() => act(...given));

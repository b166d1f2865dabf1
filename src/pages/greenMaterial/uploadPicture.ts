import { settings } from "#common/settings.ts";
import { textOf } from "#common/text.ts";
import { readFormToken } from "#gateway/client/formToken.ts";
import { isPre } from "#renderer/base/appInfo.ts";

/** Puts a picture into the host's own library at the live platform and gives its address; fails with the platform's words. */
export async function uploadPicture(picture: File): Promise<string> {
  const form = new FormData();
  form.set("_jw_token_", readFormToken());
  form.set("api", "pic_common_upload");
  form.set("filedata", picture);
  const platform = isPre() ? settings.livePlatformPreAddress : settings.livePlatformAddress;
  const response = await fetch(`${platform}/live/action.do`, {
    method: "POST",
    credentials: "include",
    body: form,
  });
  if (!response.ok) throw new Error("上传失败");
  const { success, model, msgInfo } = (await response.json()) as {
    success?: boolean;
    model?: { qfsFilePath?: string };
    msgInfo?: string;
  };
  if (!success || !model?.qfsFilePath) throw new Error(textOf(msgInfo) || "上传失败");
  return `${settings.pictureAddress}/qfscom/${model.qfsFilePath}`;
}

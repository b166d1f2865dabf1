import { isImageFile } from "#common/media.ts";
import { assetFolder, assetPath } from "#common/runtimeAssets.ts";
import { files } from "#platform/desktop/page/files.ts";
import { appInfo } from "#renderer/base/appInfo.ts";

/** Downloaded assets: where they lie and what they hold. */

export const assetLocalPath = (url: string) => assetPath(appInfo.downloadFolder, url);

/** Where an asset can be used: an archive of which only the file is there was not unpacked to its end. */
function usablePath(url: string): string | undefined {
  const path = assetLocalPath(url);
  return path && (assetFolder(path) ?? path);
}

export function isAssetMissing(url: string): boolean {
  const path = usablePath(url);
  return path !== undefined && !files.exists(path);
}

/** Of whole libraries, while the page goes on. */
export async function missingAssets(urls: readonly string[]): Promise<string[]> {
  const areThere = await Promise.all(
    urls.map(async (url) => {
      const path = usablePath(url);
      return path === undefined || files.existsLater(path);
    }),
  );
  return urls.filter((_, index) => !areThere[index]);
}

const slashes = (text: string) => text.replace(/\\+/g, "/");

/** The folder of an asset as seen from the download folder. */
export function assetRelativeDir(path: string): string {
  const inside = slashes(path).replace(slashes(appInfo.downloadFolder), "");
  return inside.slice(0, inside.lastIndexOf("/"));
}

/** Where an archive was unpacked to: a folder beside it with its name; nothing when there is none. */
export function extractedAssetFolder(url: string): string | undefined {
  const folder = assetLocalPath(url)?.replace(/\.[^./]*$/, "");
  return folder && files.exists(folder) ? folder : undefined;
}

/** A name that says what is in the file: part of the content's digest, and the extension. */
export async function hashedFileName(path: string): Promise<string> {
  const content = (await files.readBytes(path)) as Uint8Array<ArrayBuffer>;
  const digest = new Uint8Array(await crypto.subtle.digest("SHA-256", content));
  const text = Array.from(digest, (byte) => byte.toString(16).padStart(2, "0")).join("");
  return `${text.slice(0, 10)}.${extensionOf(path).toLowerCase()}`;
}

/** The picture as an address that holds it whole. */
export function imageToDataUrl(path: string): string {
  return `data:image/${extensionOf(path)};base64,${files.readBase64(path)}`;
}

export function firstImagePath(paths: string | readonly string[] | null | undefined): string {
  return [paths ?? []].flat().find(isImageFile) ?? "";
}

function extensionOf(path: string): string {
  const name = path.slice(path.lastIndexOf("/") + 1);
  return name.slice(name.lastIndexOf(".") + 1);
}

import { fileAddress } from "#platform/desktop/page/fileAddress.ts";

/** The address at which the engine's page can load a local file or something on the web. */
export function loadable(address: string): string {
  const path = localPathOf(address);
  return path === undefined ? address : fileAddress(path);
}

/** Nothing for what does not lie on this machine's disk. */
export function localPathOf(address: string): string | undefined {
  if (/^(https?|data|blob):/i.test(address)) return undefined;
  return address.replace(/^file:\/\//i, "");
}

import { fileAddress } from "#platform/desktop/page/fileAddress.ts";

/** The address at which the engine's page can load a local file or something on the web. */
export function loadable(address: string): string {
  if (/^(https?|data|blob):/i.test(address)) return address;
  return fileAddress(address.replace(/^file:\/\//i, ""));
}

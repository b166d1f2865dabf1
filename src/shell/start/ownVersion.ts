import { readFileSync } from "node:fs";

/** Of the program that this file belongs to; an update lies beside it. */
export function ownVersion(): string {
  const file = new URL("../../package.json", import.meta.url); // seen from where it is built
  return (JSON.parse(readFileSync(file, "utf8")) as { version: string }).version;
}

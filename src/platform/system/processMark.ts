import { createHash } from "node:crypto";

/** What all processes carry that run for one data folder. */
export function processMark(dataFolder: string): string {
  return `workbench-${createHash("sha1").update(dataFolder).digest("hex").slice(0, 10)}`;
}

/**
 * `argv0` for a child of that role, such as "OvliveSDK_Server.exe". Programs that are started by a
 * script lose it; give them an argument with the mark in it.
 */
export function markedName(role: string, mark: string): string {
  return `${role}@${mark}`;
}

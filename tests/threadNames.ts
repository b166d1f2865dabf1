import { readdirSync, readFileSync } from "node:fs";

/** By which processes can be told apart that look the same from outside; empty once it has ended. */
export function threadNames(pid: number): string {
  const folder = `/proc/${pid}/task`;
  const threads = unlessEnded(() => readdirSync(folder)) ?? [];
  return threads
    .map((thread) => unlessEnded(() => readFileSync(`${folder}/${thread}/comm`, "utf8")))
    .join();
}

function unlessEnded<Found>(read: () => Found): Found | undefined {
  try {
    return read();
  } catch {
    return undefined;
  }
}

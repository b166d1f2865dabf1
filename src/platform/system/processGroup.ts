import { readdir, readFile } from "node:fs/promises";

/** Names of the programs in a process group, as the window list has them. */
export async function processesOfGroup(group: number): Promise<string[]> {
  const ids = (await readdir("/proc")).filter((name) => /^\d+$/.test(name));
  const names = await Promise.all(
    ids.map(async (id) => {
      const stat = await readFile(`/proc/${id}/stat`, "utf8").catch(() => "");
      // the name may hold anything, brackets too: it ends at the last one
      const [, name, rest = ""] = /^\d+ \((.*)\) (.*)$/s.exec(stat) ?? [];
      return Number(rest.split(" ")[2]) === group ? name : undefined;
    }),
  );
  return names.filter((name) => name !== undefined);
}

import { markedName } from "#platform/system/processMark.ts";

/**
 * Running processes. The program's own are known by a mark in their command line, never by the name
 * of the program that runs them: the user has other `node`, `ffmpeg` and `chromium` of his own.
 */
export interface RunningProcess {
  pid: number;
  parentPid: number;
  /** The whole command line. */
  command: string;
  /** Percent of one core since it was last asked. */
  cpu: number;
  /** Kilobytes. */
  memory: number;
  virtualMemory: number;
}

export async function listProcesses(): Promise<RunningProcess[]> {
  const { processes } = await import("systeminformation"); // large; see machine.ts
  const { list } = await processes();
  return list.map((one) => ({
    pid: one.pid,
    parentPid: one.parentPid,
    command: `${one.command} ${one.params}`.trim(),
    cpu: one.cpu,
    memory: one.memRss,
    virtualMemory: one.memVsz,
  }));
}

/** The program's own processes, this one excepted; only those of a role when one is given. */
export async function findOwnProcesses(mark: string, role?: string): Promise<RunningProcess[]> {
  const wanted = (role === undefined ? mark : markedName(role, mark)).toLowerCase();
  const all = await listProcesses();
  return all.filter(
    ({ pid, command }) => pid !== process.pid && command.toLowerCase().includes(wanted),
  );
}

/** Ends a process at once; false when it is gone already or is not ours to end. */
export function endProcess(pid: number): boolean {
  // 0 and negative numbers would end whole groups
  if (!Number.isSafeInteger(pid) || pid <= 0) return false;
  try {
    process.kill(pid, "SIGKILL");
    return true;
  } catch {
    return false;
  }
}

/** Also for a process of somebody else. */
export function processAlive(pid: number): boolean {
  if (!Number.isSafeInteger(pid) || pid <= 0) return false;
  try {
    process.kill(pid, 0);
    return true;
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === "EPERM";
  }
}

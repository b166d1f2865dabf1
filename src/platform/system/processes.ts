import { basename } from "node:path";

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

/** With one of these the whole desktop ends, and the program with it. */
const DESKTOP =
  /^(Xorg|Xwayland|gdm|sddm|lightdm|systemd|dbus|gnome-s|kwin|plasma|xfwm|xfce4|mate-|cinnamon|marco|muffin|mutter|openbox|pipewire|pulseaudio|wireplumber)/;

const programOf = (command: string) => basename(command.split(" ")[0] ?? "");

/** Programs that a host may end to have more memory: none of this program's own processes. */
export async function listOtherPrograms(): Promise<RunningProcess[]> {
  const all = await listProcesses();
  const own = new Set(familyOf(process.pid, all));
  return all.filter((one) => !own.has(one) && !DESKTOP.test(programOf(one.command)));
}

/** The process and everything that it, or one of its children, has started. */
export function familyOf(pid: number, all: readonly RunningProcess[]): RunningProcess[] {
  const found = new Set([pid]);
  for (let size = 0; size !== found.size;) {
    size = found.size;
    for (const one of all) if (found.has(one.parentPid)) found.add(one.pid);
  }
  return all.filter((one) => found.has(one.pid));
}

/** The program's own processes, this one excepted; only those of a role when one is given. */
export async function findOwnProcesses(mark: string, role?: string): Promise<RunningProcess[]> {
  const wanted = (role === undefined ? mark : markedName(role, mark)).toLowerCase();
  const all = await listProcesses();
  return all.filter(
    ({ pid, command }) => pid !== process.pid && command.toLowerCase().includes(wanted),
  );
}

const KEEPS_ITS_WORK_WITHIN = 5000;

/**
 * Ends somebody's program, which may keep its work before it goes. False when it is gone already or is not
 * ours to end.
 */
export function endProcess(pid: number): boolean {
  // 0 and negative numbers would end whole groups
  if (!Number.isSafeInteger(pid) || pid <= 0) return false;
  const tell = (signal: NodeJS.Signals) => {
    try {
      return process.kill(pid, signal);
    } catch {
      return false;
    }
  };
  if (!tell("SIGTERM")) return false;
  setTimeout(() => tell("SIGKILL"), KEEPS_ITS_WORK_WITHIN).unref();
  return true;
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

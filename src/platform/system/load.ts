import { readdir, readFile, statfs } from "node:fs/promises";
import { cpus } from "node:os";

/** How busy the machine and this program are, read from the kernel's own counters. */
export interface Load {
  /** Per cent of all cores since the last reading. */
  readonly system: number;
  /** The same for this process and all its children. */
  readonly own: number;
  /** Per cent of its usual clock at which the processor runs now. */
  readonly speed: number;
  /** Bytes of memory that this process and its children hold, shared pages left out. */
  readonly ownMemory: number;
}

const TICKS_A_SECOND = 100;
const PAGE = 4096;

/** Returns what reads the load; the first reading covers no time and gives 0 per cent. */
export function loadReader(): () => Promise<Load> {
  let before = { time: 0, idle: 0, all: 0, processes: new Map<number, number>() };
  return async () => {
    const [{ idle, all }, family] = [coreTimes(), await ownFamily()];
    const now = { time: Date.now(), idle, all, processes: new Map<number, number>() };
    let ticks = 0;
    for (const { pid, cpu } of family) {
      now.processes.set(pid, cpu);
      ticks += Math.max(0, cpu - (before.processes.get(pid) ?? cpu));
    }
    const seconds = (now.time - before.time) / 1000;
    const passed = all - before.all;
    const isFirst = before.time === 0;
    const load = {
      system: isFirst || passed <= 0 ? 0 : 100 * (1 - (idle - before.idle) / passed),
      own: isFirst ? 0 : (100 * ticks) / TICKS_A_SECOND / seconds / cpus().length,
      speed: await processorSpeed(),
      ownMemory: sum(family.map(({ memory }) => memory)),
    };
    before = now;
    return load;
  };
}

const BASE_CLOCK = "/sys/devices/system/cpu/cpu0/cpufreq/base_frequency";

/** Where the machine does not tell its usual clock, the processor runs at it. */
async function processorSpeed(): Promise<number> {
  const cores = cpus();
  const told = Number(await readFile(BASE_CLOCK, "latin1").catch(() => "")) / 1000;
  const named = Number(/@ ([\d.]+)GHz/.exec(cores[0]?.model ?? "")?.[1] ?? 0) * 1000;
  const usual = told || named;
  const now = sum(cores.map((core) => core.speed)) / cores.length;
  return usual > 0 && now > 0 ? (100 * now) / usual : 100;
}

export async function diskSpace(folder: string): Promise<number> {
  const { bavail, bsize } = await statfs(folder);
  return bavail * bsize;
}

const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0);

function coreTimes(): { idle: number; all: number } {
  const times = cpus().map((core) => core.times);
  return {
    idle: sum(times.map((time) => time.idle)),
    all: sum(times.flatMap((time) => Object.values(time))),
  };
}

interface Process {
  pid: number;
  parent: number;
  /** Ticks on all cores since it began. */
  cpu: number;
}

async function ownFamily(): Promise<(Process & { memory: number })[]> {
  const pids = (await readdir("/proc")).filter((name) => /^\d+$/.test(name));
  const all = (await Promise.all(pids.map(readProcess))).filter((one) => one !== undefined);
  const family = new Set([process.pid]);
  for (let size = 0; size !== family.size;) {
    size = family.size;
    for (const { pid, parent } of all) if (family.has(parent)) family.add(pid);
  }
  return Promise.all(
    all
      .filter(({ pid }) => family.has(pid))
      .map(async (one) => ({ ...one, memory: await memoryOf(one.pid) })),
  );
}

async function readProcess(pid: string): Promise<Process | undefined> {
  let text;
  try {
    text = await readFile(`/proc/${pid}/stat`, "latin1");
  } catch {
    return undefined; // it has ended meanwhile
  }
  // the name before the last bracket may hold anything
  const fields = text.slice(text.lastIndexOf(")") + 2).split(" ");
  const field = (index: number) => Number(fields[index - 3]);
  return {
    pid: Number(pid),
    parent: field(4),
    cpu: field(14) + field(15),
  };
}

/** Bytes that a process holds, shared pages left out. */
export async function memoryOf(pid: number): Promise<number> {
  try {
    const [, resident = 0, shared = 0] = (await readFile(`/proc/${pid}/statm`, "latin1"))
      .split(" ")
      .map(Number);
    return (resident - shared) * PAGE;
  } catch {
    return 0; // it has ended meanwhile
  }
}

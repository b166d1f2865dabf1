import { readFile } from "node:fs/promises";
import { cpus, networkInterfaces, release, type } from "node:os";

import { once } from "lodash-es";

import type { MemoryFigures } from "#common/seenSystem.ts";

// `systeminformation` is loaded when it is first asked: it is large, and no start needs it

export async function readMemory(): Promise<MemoryFigures> {
  const { mem } = await import("systeminformation");
  return toMemoryFigures(await mem());
}

const kilobytes = (bytes: number) => Math.floor(bytes / 1024);

/** From bytes as Linux counts them. Many machines have no swap, which is no shortage of it. */
export function toMemoryFigures(memory: {
  total: number;
  available: number;
  swaptotal: number;
  swapfree: number;
}): MemoryFigures {
  return {
    total: kilobytes(memory.total),
    free: kilobytes(memory.available),
    swapTotal: kilobytes(memory.total + memory.swaptotal),
    swapFree: kilobytes(memory.available + memory.swapfree),
  };
}

/** Names of the graphics adapters; none on a machine without any. Looked for once: it takes its time. */
export const graphicsAdapters = once(async (): Promise<readonly string[]> => {
  const { graphics } = await import("systeminformation");
  const { controllers } = await graphics();
  return controllers.map(adapterName).filter(Boolean);
});

const MAKERS = ["NVIDIA", "Intel", "AMD"];

/** As hosts know it, its maker first: Linux calls it by its chip, and names the maker apart. */
export function adapterName({ vendor, model }: { vendor: string; model: string }): string {
  const name = /\[(.+)\]/.exec(model)?.[1] ?? model;
  const maker = MAKERS.find((each) => vendor.toLowerCase().includes(each.toLowerCase()));
  if (!name) return maker ?? vendor;
  return maker && !name.toLowerCase().includes(maker.toLowerCase()) ? `${maker} ${name}` : name;
}

/** Empty for a graphics driver that comes with the system, and is renewed with it. */
export const graphicsDriver = (): Promise<string> =>
  readFile("/sys/module/nvidia/version", "utf8").then(
    (text) => text.trim(),
    () => "",
  );

export const processorName = (): string => cpus()[0]?.model.trim() ?? "";

/** Of the first network adapter that leads out of the machine; empty without one. */
export function hardwareAddress(): string {
  const addresses = Object.values(networkInterfaces()).flatMap((each) => each ?? []);
  const outward = addresses.find(({ internal, mac }) => !internal && /[1-9a-f]/i.test(mac));
  return outward?.mac ?? "";
}

export const systemName = (): string => `${type()} ${release()}`;

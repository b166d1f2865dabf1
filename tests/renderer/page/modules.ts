import type { MicroModuleName } from "#common/microModuleName.ts";
import { windowMessenger } from "#renderer/base/windowMessenger.ts";
import { queryModuleConfigs } from "#renderer/remote/queryModuleConfigs.ts";

/** The shared modules of the pages, for tests in the program's own windows. */
export const shared = {
  messenger: windowMessenger("test"),

  async moduleAddresses(name: MicroModuleName, userId: string) {
    return (await queryModuleConfigs([name], userId))[name]?.url;
  },
};
export type Shared = typeof shared;

Object.assign(globalThis, { shared });

import type { MicroModuleName } from "#common/microModuleName.ts";

/** The service's own page modules: which scripts a window loads for this user. */

export interface PageModule {
  name: string;
  /** Scripts and styles, in the order in which they are loaded. */
  url: readonly string[];
  /** For the module's host, as the document has it. */
  runtime?: unknown;
}

/** What the service says of one module. */
export interface ModuleConfig {
  version: string;
  greyVersion: string;
  /** Users who get the grey version of this module. */
  greyUsers: readonly string[];
  /** What stands for the version in the addresses, and for the environment. */
  versionPlaceholder: string;
  envPlaceholder: string;
  runtime?: unknown;
  url: readonly string[];
}

export type ModuleDocument = Partial<Record<MicroModuleName, ModuleConfig>> & {
  /** Users who get the grey version of every module. */
  "grey-users"?: readonly string[];
};

/** The module for that user. Fails on an entry that lacks what is needed. */
export function resolveModule(
  name: MicroModuleName,
  document: ModuleDocument,
  userId: string,
  isPre: boolean,
): PageModule | undefined {
  const config = document[name];
  if (!config) return undefined;
  const isGrey = document["grey-users"]?.includes(userId) || config.greyUsers.includes(userId);
  const version = isGrey ? config.greyVersion : config.version;
  const url = config.url.map((template) =>
    fill(
      fill(template, config.versionPlaceholder, version),
      config.envPlaceholder,
      isPre ? "dev." : "",
    ),
  );
  return { name, url, runtime: config.runtime };
}

function fill(template: string, placeholder: string, value: string): string {
  return placeholder ? template.replaceAll(placeholder, () => value) : template;
}

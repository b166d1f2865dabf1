import type { DocumentId } from "#gateway/client/api/documentIds.ts";
import { send } from "#gateway/client/api/wrappers.ts";
import { gatewayCalls } from "#gateway/protocol/gatewayCalls.ts";
import { isPre } from "#renderer/base/appInfo.ts";

/** The document as it stands; its readers know its fields. */
export type ConfigDocument = Readonly<Record<string, unknown>>;

/** Reads a document of the environment that the program talks to now. */
export function fetchDocument<Content = ConfigDocument>(id: DocumentId): Promise<Content> {
  const uuid = typeof id === "string" ? id : id[isPre() ? 0 : 1];
  return send(gatewayCalls.fetchDocument, { uuid }) as Promise<Content>;
}

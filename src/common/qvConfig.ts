import { settings } from "#common/settings.ts";

/**
 * The remote configuration documents by name. Each has a record in the pre environment and one
 * online; one of the third form of addresses unless `isQv3` is false.
 */
export const QvConfigIds = {
  RUNTIME_ASSETS: {
    preId: "a55e6947c91f438d85dda368345dd807",
    onlineId: "504a11b45d5b4f5ab6b356ca46615e68",
  },
  CLIENT_BASE_CONFIG: {
    preId: "c6ccecd4ee564935a8938208871fb200",
    onlineId: "a5a6e2034d0d4e66b109c34241d0ac45",
  },
  STARTUP_CONFIG: { preId: "234606", onlineId: "f94dfd3db43241629b018b128c321324", isQv3: false },
  BASIC_BLACK: {
    preId: "654b6745b2fd4c15b110086557e39417",
    onlineId: "370c4c23a8d94cfb9bcde22652b0a766",
  },
  EXCEPTION_DETECT_CONFIG: {
    preId: "b044774446ae455da53529ac8ca0a679",
    onlineId: "f7097e141fff4d8b91bae6f3d6fb2a4b",
  },
  ORV_APM: {
    preId: "0aa597b19e384c888bef648de5ebc673",
    onlineId: "349793d50b894342974b5c7b6168d4bd",
  },
  MICRO_MODULE: {
    preId: "c5addf2235b749c1b587e16dc746d350",
    onlineId: "f69e65cf39bb4d90ac8b675debefd9e1",
  },
  GENERAL_PROMPT: {
    preId: "69a644e4cfcd458d92c6dcc4e6171d26",
    onlineId: "db823c05ec3240ab98713065f5a46afc",
  },
} as const satisfies Record<string, { preId: string; onlineId: string; isQv3?: boolean }>;
export type QvConfigKey = keyof typeof QvConfigIds;

export interface QvConfigRecord {
  id: string;
  isPre: boolean;
  isQv3: boolean;
}

export function qvConfigRecord(key: QvConfigKey, isPre: boolean): QvConfigRecord {
  const entry = QvConfigIds[key];
  return { id: isPre ? entry.preId : entry.onlineId, isPre, isQv3: !("isQv3" in entry) };
}

/** Where the document lies; `now` keeps an old copy from being answered. */
export function qvConfigAddress({ id, isPre, isQv3 }: QvConfigRecord, now = Date.now()): string {
  const { contentAddress, configMockAddress } = settings;
  if (isQv3)
    return `${contentAddress}/qv3/v2/api/${isPre ? "pre" : "online"}/config/${id}.js?t=${now}`;
  if (isPre) return `${configMockAddress}/core/data/dataEntityMock.do?id=${id}&t=${now}`;
  return `${contentAddress}/api/data/v2/${id}.js`;
}

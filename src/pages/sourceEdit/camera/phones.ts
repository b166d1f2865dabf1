/** How a phone's connection stands. */
export const ConnState = { CONNECTED: 1, DISCONNECTED: 2, CONNECTING: 3 } as const;
export type ConnState = (typeof ConnState)[keyof typeof ConnState];

export interface Phone {
  readonly device_model: string;
  readonly device_uuid: string;
  readonly conn_state: ConnState;
}

/** What else a report means for the host. */
export type PhoneEvent = "connected" | "failed" | "not trusted";

/** The phones after one of the engine's reports; one that cannot be read changes nothing. */
export function phonesAfter(
  phones: readonly Phone[],
  report: unknown,
): { phones: readonly Phone[]; event?: PhoneEvent } {
  const { method, result } = (parsed(report) ?? {}) as { method?: unknown; result?: unknown };
  const told = phonesIn(parsed(result));
  switch (String(method)) {
    case "0":
      return { phones: told };
    case "1":
    case "2":
    case "3": {
      const [changed] = told;
      const next = phones.map((phone) =>
        phone.device_uuid === changed?.device_uuid
          ? { ...phone, conn_state: changed.conn_state }
          : phone,
      );
      return { phones: next, ...(String(method) === "1" && { event: "connected" }) };
    }
    case "4":
      return { phones, event: "failed" };
    case "5":
      return { phones, event: "not trusted" };
    default:
      return { phones };
  }
}

/** The engine writes some of it as text; nothing for a text that cannot be read. */
function parsed(value: unknown): unknown {
  if (typeof value !== "string") return value;
  try {
    return JSON.parse(value);
  } catch {
    return undefined;
  }
}

function phonesIn(list: unknown): readonly Phone[] {
  if (!Array.isArray(list)) return [];
  const states: readonly unknown[] = Object.values(ConnState);
  return (list as readonly Partial<Phone>[]).map(
    ({ device_model = "", device_uuid = "", conn_state }) => ({
      device_model,
      device_uuid,
      conn_state: conn_state && states.includes(conn_state) ? conn_state : ConnState.DISCONNECTED,
    }),
  );
}

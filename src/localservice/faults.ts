import type { ServerResponse } from "node:http";

import type { GatewayCallName } from "#gateway/protocol/gatewayCalls.ts";
import { RetText } from "#gateway/protocol/ret.ts";

/** What goes wrong on request. */
export interface Fault {
  /** The gateway call that it befalls; every one when absent. */
  call?: GatewayCallName;
  /** Instead: the path of any other request, such as "/computing-power"; with "/" at its end all beneath it. */
  path?: string;
  /** How many calls; 1 when absent. */
  times?: number;
  /** Milliseconds until the call is answered. */
  delay?: number;
  /**
   * What it is answered with: one of the service's own refusals, any other `CODE::message`, "RUBBISH" for
   * a page where an answer should be, "CUT" for a connection that ends without one, "HALF" for one that
   * breaks off in the middle of it. Absent: as always.
   */
  answer?: keyof typeof RetText | "RUBBISH" | "CUT" | "HALF" | `${string}::${string}`;
}

/** The faults that wait for their calls. */
export class Faults {
  #waiting: (Fault & { left: number })[] = [];

  get waiting(): readonly Fault[] {
    return this.#waiting;
  }

  add(fault: Fault): void {
    this.#waiting.push({ ...fault, left: fault.times ?? 1 });
  }

  clear(): void {
    this.#waiting = [];
  }

  /** The oldest fault that is meant for the path. */
  takeAt(asked: string): Fault | undefined {
    const isMeant = ({ path }: Fault) =>
      path === asked || (path?.endsWith("/") === true && asked.startsWith(path));
    return this.#use(this.#waiting.find(isMeant));
  }

  /** The oldest fault that is meant for the call. A verification that was passed is used up by that alone. */
  take(call: GatewayCallName | undefined, verified: boolean): Fault | undefined {
    const fault = this.#waiting.find((one) => !one.path && (!one.call || one.call === call));
    const demand = fault?.answer === "VERIFICATION" || fault?.answer === "USER_VALIDATE";
    if (!demand) return this.#use(fault);
    if (!verified) return fault;
    this.#use(fault);
    return undefined;
  }

  #use<One extends { left: number }>(fault: One | undefined): One | undefined {
    if (fault) fault.left--;
    this.#waiting = this.#waiting.filter(({ left }) => left > 0);
    return fault;
  }
}

/** Waits, and answers where the fault wants no answer of the service at all. */
export async function suffer(
  fault: Fault,
  connection: ServerResponse,
): Promise<Response | undefined> {
  if (fault.delay) await new Promise((resolve) => setTimeout(resolve, fault.delay));
  if (fault.answer === "CUT") {
    connection.destroy();
    return new Response();
  }
  if (fault.answer !== "RUBBISH") return undefined;
  return new Response("<h1>Bad Gateway</h1>", { headers: { "Content-Type": "text/html" } });
}

export function retOf(answer: string): string {
  return answer in RetText ? RetText[answer as keyof typeof RetText] : answer;
}

/** Announces the whole answer and breaks the connection after half of it. */
export async function breakOff(whole: Response, connection: ServerResponse): Promise<Response> {
  const body = new Uint8Array(await whole.arrayBuffer());
  connection.writeHead(whole.status, { "content-length": body.length });
  connection.write(body.subarray(0, body.length / 2), () => connection.destroy());
  return new Response();
}

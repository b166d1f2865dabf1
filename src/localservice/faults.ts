import type { GatewayCallName } from "#gateway/protocol/gatewayCalls.ts";
import { RetText } from "#gateway/protocol/ret.ts";

/** What goes wrong on request. */
export interface Fault {
  /** The call that it befalls; every call when absent. */
  call?: GatewayCallName;
  /** How many calls; 1 when absent. */
  times?: number;
  /** Milliseconds until the call is answered. */
  delay?: number;
  /**
   * What it is answered with: one of the service's own refusals, any other `CODE::message`, "RUBBISH" for
   * a page where an answer should be, "CUT" for a connection that ends without one. Absent: as always.
   */
  answer?: keyof typeof RetText | "RUBBISH" | "CUT" | `${string}::${string}`;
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

  /** The oldest fault that is meant for the call. A verification that was passed is used up by that alone. */
  take(call: GatewayCallName | undefined, verified: boolean): Fault | undefined {
    const fault = this.#waiting.find((one) => !one.call || one.call === call);
    if (!fault) return undefined;
    const demand = fault.answer === "VERIFICATION" || fault.answer === "USER_VALIDATE";
    if (!demand || verified) fault.left--;
    this.#waiting = this.#waiting.filter(({ left }) => left > 0);
    return demand && verified ? undefined : fault;
  }
}

export function retOf(answer: string): string {
  return answer in RetText ? RetText[answer as keyof typeof RetText] : answer;
}

import type { EventEmitter } from "node:events";

/** What the package's own types leave out of the part that we use. */
declare module "@homebridge/dbus-native" {
  export function sessionBus(options?: { busAddress: string }): MessageBus;

  export interface MessageBus {
    /** Of this line, once the bus has greeted it. */
    readonly name?: string;
    /** By `mangle`'s keys. */
    readonly signals: EventEmitter;
    mangle(path: string, interfaceName: string, member: string): string;
    addMatch(rule: string, reply: (error: unknown) => void): void;
  }
}

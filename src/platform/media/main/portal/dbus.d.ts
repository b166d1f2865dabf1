import type { EventEmitter } from "node:events";

/**
 * What the package's own types leave out of the part that we use. It speaks the message bus's protocol in plain
 * JavaScript over a line that stays open; the system's own tools close theirs after each call, and a share with it.
 */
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

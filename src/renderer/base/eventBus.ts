import { createNanoEvents, type EventsMap } from "nanoevents";

/** A bus within one page: nothing is queued, and what is emitted never leaves the page. */
export interface EventBus<Events extends EventsMap> {
  /** Returns what removes the listener. */
  on<Name extends keyof Events>(name: Name, listener: Events[Name]): () => void;
  /** Hears the next emission only. Returns what removes the listener before that. */
  once<Name extends keyof Events>(name: Name, listener: Events[Name]): () => void;
  emit<Name extends keyof Events>(name: Name, ...values: Parameters<Events[Name]>): void;
}

export function createEventBus<Events extends EventsMap>(): EventBus<Events> {
  const emitter = createNanoEvents<Events>();
  return {
    on: (name, listener) => emitter.on(name, listener),
    once(name, listener) {
      const end = emitter.on(name, ((...values: Parameters<typeof listener>) => {
        end();
        listener(...values);
      }) as typeof listener);
      return end;
    },
    emit: (name, ...values) => emitter.emit(name, ...values),
  };
}

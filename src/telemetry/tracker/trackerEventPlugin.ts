import { isPlainObject } from "lodash-es";

import type { OqtCore } from "#telemetry/tracker/oqtCore.ts";
import type { Fields } from "#telemetry/tracker/payload.ts";

declare const console: { warn(...data: unknown[]): void };

/** Up to four texts or numbers and, last, the event's other fields. */
export type SendEvent = (...values: unknown[]) => void;

const TAG = "[OQT tracker-plugin-event]";
const POSITIONS = ["ec", "ea", "el", "et"];
/** The service knows an event's own fields by number. */
const SENT_AS = { ec: "p1", ea: "p2", el: "p3", et: "p4", xpath: "p5" };

/** Makes an "event" record of what happened: name, details and kind ("CLK" when none is told). */
export function trackerEventPlugin(core: OqtCore): SendEvent {
  return (...values) => {
    if (values.length === 0) {
      console.warn(TAG, "At lease one augument");
      return;
    }
    const given: Record<string, unknown> = {};
    for (const [index, value] of values.entries()) {
      const position = POSITIONS[index];
      if (isPlainObject(value)) {
        if (index > 0 && index < values.length - 1) {
          console.warn(TAG, "Only the last argument can be object type");
          return;
        }
        if (index === values.length - 1) Object.assign(given, value);
      } else if (position && (typeof value === "string" || typeof value === "number"))
        given[position] = value;
    }
    given["et"] ??= "CLK";
    try {
      core.log("event", numbered(given));
    } catch {
      // a lost event costs its sender nothing
    }
  };
}

function numbered(given: Fields): Fields {
  const own = Object.entries(SENT_AS)
    .filter(([name]) => given[name] !== undefined)
    .map(([name, sentAs]) => [sentAs, given[name]]);
  const others = Object.entries(given).filter(([name]) => !(name in SENT_AS));
  return Object.fromEntries([...own, ...others]) as Fields;
}

import { OqtNodeCore } from "#telemetry/main/oqtNodeCore.ts";
import { OqmTracker } from "#telemetry/tracker/oqmTracker.ts";
import type { Fields } from "#telemetry/tracker/payload.ts";

/** The tracker of a process without pages. */
export class OqmNode extends OqmTracker {
  constructor(options: Fields = {}) {
    super(OqtNodeCore, options);
  }
}

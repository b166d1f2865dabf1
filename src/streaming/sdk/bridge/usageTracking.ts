import { settings } from "#common/settings.ts";
import { appInfo } from "#renderer/base/appInfo.ts";
import { localStore } from "#renderer/base/stores.ts";
import { sendOrWait } from "#telemetry/page/patientBeacon.ts";

const DEVICE_KEY = "yqdid";

/** Usage events of the workbench, on their way to the service's collector. */
export class UsageTracking {
  /** The host whose events they are; none are sent before he is known. */
  #user: string | undefined;

  start(userId: string): void {
    this.#user = userId;
  }

  stop(): void {
    this.#user = undefined;
  }

  /** Stays the same on one machine. */
  get device(): { yqdid?: string } {
    if (this.#user === undefined) return {};
    const known = localStore.get(DEVICE_KEY);
    if (known) return { yqdid: known };
    const yqdid: string = crypto.randomUUID();
    localStore.set(DEVICE_KEY, yqdid);
    return { yqdid };
  }

  /** `data`: an event as JSON text, or a page's name. */
  send(kind: string, data: string): void {
    if (this.#user === undefined) return;
    const { version } = appInfo;
    const sender = { user_id: this.#user, yqdid: this.device.yqdid, version };
    const record = { event: kind, ...sender, time: Date.now(), data };
    sendOrWait(settings.usageTrackerAddress, JSON.stringify(record));
  }
}

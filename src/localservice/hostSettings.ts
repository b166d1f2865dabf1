import { SavedState } from "#localservice/savedState.ts";

/** 1 is on, 0 off. */
export interface HostSettings {
  /** Others may call him. */
  linkCallInStatus: number;
  /** His viewers see no names but his. */
  hideNickStatus: number;
}

/** What the service keeps for each host. */
export class SettingsOfHosts {
  readonly #hosts: SavedState<Record<string, HostSettings>>;

  constructor(folder: string) {
    this.#hosts = new SavedState(folder, "hostSettings", () => ({}));
  }

  of(accountId: string): HostSettings {
    return this.#hosts.value[accountId] ?? { linkCallInStatus: 1, hideNickStatus: 0 };
  }

  change(accountId: string, changed: Partial<HostSettings>): void {
    this.#hosts.change((all) => {
      all[accountId] = { ...this.of(accountId), ...changed };
    });
  }
}

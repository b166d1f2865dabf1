import { SavedState } from "#localservice/savedState.ts";
import { subject } from "#localservice/subject.ts";

interface HostSettings {
  linkCallInStatus: number;
  hideNickStatus: number;
}

/** Settings that the service keeps for a host. */
const hostSettingsSubject = subject({
  title: "Settings of hosts",
  open({ folder }) {
    const hosts = new SavedState<Record<string, HostSettings>>(folder, "hostSettings", () => ({}));
    const settingsOf = (accountId: string): HostSettings =>
      hosts.value[accountId] ?? { linkCallInStatus: 1, hideNickStatus: 0 };
    const keep = (accountId: string, changed: Partial<HostSettings>) => {
      hosts.change((all) => {
        all[accountId] = { ...settingsOf(accountId), ...changed };
      });
      return {};
    };

    return {
      answers: {
        queryLiveConfig: (_, { id }) => settingsOf(id),
        updateLinkCallStatus: ({ status }, { id }) =>
          keep(id, { linkCallInStatus: Number(status) }),
        updateHideNick: ({ hideNickStatus }, { id }) =>
          keep(id, { hideNickStatus: Number(hideNickStatus) }),
        querySettingCenter: {
          singleTypeSettingList: [
            { singleSettingList: [{ settingValue: "effects", chosenOptionValue: "true" }] },
          ],
        },
        /** Neither the frame rate nor the size is limited. */
        queryClientConfig: { userCustomizedConfig: {} },
      },
    };
  },
});
export default hostSettingsSubject;
declare module "#localservice/subject.ts" {
  interface Subjects {
    hostSettings: typeof hostSettingsSubject;
  }
}

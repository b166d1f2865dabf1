import { subject } from "#localservice/subject.ts";

/** Settings that the service keeps for a host. */
const hostSettingsSubject = subject({
  title: "Settings of hosts",
  open({ hostSettings }) {
    return {
      answers: {
        queryLiveConfig: (_, { id }) => hostSettings.of(id),
        updateLinkCallStatus: ({ status }, { id }) => {
          hostSettings.change(id, { linkCallInStatus: Number(status) });
          return {};
        },
        updateHideNick: ({ hideNickStatus }, { id }) => {
          hostSettings.change(id, { hideNickStatus: Number(hideNickStatus) });
          return {};
        },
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

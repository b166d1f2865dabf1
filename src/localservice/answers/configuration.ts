import type { Answers } from "#localservice/answer.ts";
import type { Documents } from "#localservice/documents.ts";
import { moduleAddress } from "#localservice/modules.ts";
import { SavedState } from "#localservice/savedState.ts";

interface HostSettings {
  linkCallInStatus: number;
  hideNickStatus: number;
}

/** Page modules that are asked for by a repository's name. */
const repositories: Record<string, string> = {
  "brivo/ovra-pc-live-manager": "live-selector",
};

/** Configuration documents and the settings that the service keeps for a host. */
export function configurationAnswers(folder: string, documents: Documents) {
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
    fetchServiceTime: () => ({ t: String(Date.now()) }),
    fetchDocument: ({ uuid }) => documents.byId(uuid) ?? {},
    fetchMicroModuleRepo: ({ repoName }) => {
      const title = repositories[repoName];
      return {
        data: title ? [{ title, microModulesJson: { microModule: [moduleAddress(title)] } }] : [],
      };
    },
    queryLiveConfig: (_, { id }) => settingsOf(id),
    updateLinkCallStatus: ({ status }, { id }) => keep(id, { linkCallInStatus: Number(status) }),
    updateHideNick: ({ hideNickStatus }, { id }) =>
      keep(id, { hideNickStatus: Number(hideNickStatus) }),
    querySettingCenter: { singleTypeSettingList: [] },
    /** Neither the frame rate nor the size is limited. */
    queryClientConfig: { userCustomizedConfig: {} },
    fetchBeautyTemplates: { result: "{}" },
    queryStreamMergeWhitelist: { unit: false },
    fetchMaterialCenterScenes: { data: [] },
  } satisfies Answers;
}

import { settings } from "#common/settings.ts";
import type { Answers } from "#localservice/answer.ts";
import { ownerOf } from "#localservice/lives.ts";
import type { Permissions } from "#localservice/permissions.ts";
import type { PushHub } from "#localservice/pushHub.ts";
import type { Seals } from "#localservice/seals.ts";
import type { ObjectStorage } from "#localservice/sites/storage.ts";

interface Parts {
  permissions: Permissions;
  push: PushHub;
  seals: Seals;
  storage: ObjectStorage;
}

/** Who the host is, what he may do, and the keys he gets. */
export function accountAnswers({ permissions, push, seals, storage }: Parts) {
  /** A link opens the program once. */
  const usedLinks = new Set<string>();

  return {
    getUserSimple: (_, { id, nick }) => ({ userNumId: id, nick, displayNick: nick }),
    fetchAccountInfo: (_, account) => ({
      hasPublishLiveRight: account.mayPublish,
      accountId: account.id,
    }),
    fetchAnchorHomepage: (_, account) => ({
      data: [
        {
          api: "anchorInfo",
          card: {
            data: {
              avatar: avatarOf(account.id),
              mainUserId: ownerOf(account),
              growthInfo: { level: String(account.level) },
            },
          },
        },
      ],
    }),
    listConversationIds: { result: [] },

    queryPermissions: ({ needParams }) =>
      Object.fromEntries(needParams.split(",").map((name) => [name, permissions.has(name)])),
    queryWhitelist: ({ subCodes }, account) => ({
      subPermissionMap: Object.fromEntries(
        subCodes
          .split(",")
          .map((code) => [
            code,
            code === "LiveManage" ? account.mayManageLives : permissions.has(code),
          ]),
      ),
    }),
    checkPermission: ({ permCode }) => ({ data: permissions.has(permCode) }),
    queryZirraCrowds: ({ zirraCrowdList }) =>
      Object.fromEntries(zirraCrowdList.map((crowd) => [crowd, permissions.has(crowd)])),
    checkClientUser: ({ uuid }, account) => {
      const right = !usedLinks.has(uuid) && seals.open("link", uuid)?.accountId === account.id;
      if (right) usedLinks.add(uuid);
      return { result: right };
    },

    fetchPushToken: (_, account) => ({ result: push.tokenFor(account.id) }),
    fetchStorageKeys: ({ source }, account) => storage.keysFor(source, account),
  } satisfies Answers;
}

export function avatarOf(accountId: string): string {
  return `${settings.avatarAddress}/avatar/getAvatar.do?userId=${accountId}&width=128&height=128&type=sns`;
}

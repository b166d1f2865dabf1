import { avatarOf, type NewAccount } from "#localservice/accounts.ts";
import { ownerOf } from "#localservice/lives.ts";
import { subject } from "#localservice/subject.ts";

/** Who the host is, what he may do, and the keys he gets. */
const accountsSubject = subject({
  title: "Accounts",
  open({ account: accountNamed, accounts, permissions, push, seals, storage }) {
    /** A link opens the program once. */
    const usedLinks = new Set<string>();

    return {
      answers: {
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
      },
      switches: {
        putAccount: (fields: NewAccount) => ({ id: accounts.put(fields).id }),
        revokeSessions: ({ name }: { name: string }) => accounts.revoke(accountNamed(name).id),
        setPermission: ({ name, on }: { name: string; on: boolean }) => permissions.set(name, on),
      },
      buttons: [
        {
          text: "Save",
          switch: "putAccount",
          fields: {
            name: { label: "Name", required: true },
            password: { label: "Password", type: "password" },
            secondStep: { label: "asks for a code", type: "checkbox" },
            mayPublish: { label: "may go live", type: "checkbox", value: true },
          },
        },
        {
          text: "Set",
          switch: "setPermission",
          fields: {
            name: { label: "Permission or switch", required: true },
            on: { label: "on", type: "checkbox" },
          },
        },
      ],
    };
  },
});
export default accountsSubject;
declare module "#localservice/subject.ts" {
  interface Subjects {
    accounts: typeof accountsSubject;
  }
}

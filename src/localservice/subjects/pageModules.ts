import { moduleAddress, moduleNames, VERSION } from "#localservice/modules.ts";
import { subject } from "#localservice/subject.ts";

/** Page modules that are asked for by a repository's name. */
const repositories: Record<string, string> = {
  "brivo/ovra-pc-live-manager": "live-selector",
};

const pageModulesSubject = subject({
  title: "Pages in windows",
  documents: {
    /** The page modules that windows host, by name. */
    modules: {
      ids: ["f767ee006135484d961e398b5c575146", "37862f3ef4b94d84925ffda7759d2260"],
      content: {
        "grey-users": [],
        ...Object.fromEntries(
          moduleNames.map((name) => [
            name,
            {
              version: VERSION,
              greyVersion: `${VERSION}-grey`,
              greyUsers: [],
              versionPlaceholder: "{version}",
              envPlaceholder: "{env}",
              runtime: { type: "frame" },
              url: [moduleAddress(name, "{version}")],
            },
          ]),
        ),
      },
    },
    MICRO_MODULE: {
      ids: ["c5addf2235b749c1b587e16dc746d350", "f69e65cf39bb4d90ac8b675debefd9e1"],
      content: {
        data: [
          {
            id: "live-copilot",
            version: VERSION,
            urls: [moduleAddress("live-copilot", "${version}")],
          },
        ],
      },
    },
  },
  permissions: ["enableCustomerService", "enableNewCommodityListV2"],
  open: () => ({
    answers: {
      fetchMicroModuleRepo: ({ repoName }) => {
        const title = repositories[repoName];
        return {
          data: title ? [{ title, microModulesJson: { microModule: [moduleAddress(title)] } }] : [],
        };
      },
    },
  }),
});
export default pageModulesSubject;
declare module "#localservice/subject.ts" {
  interface Subjects {
    pageModules: typeof pageModulesSubject;
  }
}

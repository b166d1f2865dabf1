import { customTemplateApi } from "#gateway/client/api/customTemplateApi.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { queryCurrentUser } from "#gateway/client/queryCurrentUser.ts";
import { mount } from "#renderer/ui/openPage.tsx";

// the page's own content makes way
document
  .getElementById("root")!
  .replaceWith(Object.assign(document.createElement("div"), { id: "root" }));
mount(null);
// the tests call the gateway through these
Object.assign(globalThis, { probe: { ...customTemplateApi, ...liveRoomApi, queryCurrentUser } });

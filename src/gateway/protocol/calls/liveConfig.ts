import { call } from "#gateway/protocol/call.ts";

/** A kind of material that the host can add; the workbench opens its page. */
export interface MaterialEntry {
  detail?: { value?: string; name?: string; type?: string | number; zdvJumpUrl?: string };
  isEnabled?: boolean | string;
}

/** Configuration documents, rights and settings of the host. */
export const liveConfigCalls = {
  /** The service's clock, in milliseconds since 1970. */
  fetchServiceTime: call<object, { t: string }>("vgate.common.getTimestamp", "1.0", { open: true }),
  /** The answer is the document itself. */
  fetchDocument: call<{ uuid: string }>("vgate.orvessa.qv.data.get", "1.0", {
    needs: ["uuid"],
    open: true,
  }),
  /** Names joined by ",". */
  queryWhitelist: call<{ subCodes: string }, { subPermissionMap?: Record<string, boolean> }>(
    "vgate.orvessa.lumaweb.whitelist",
    "2.0",
    { needs: ["subCodes"], urgent: true },
  ),
  /** Names joined by ","; the answer has a member for each. */
  queryPermissions: call<
    { needParams: string; queryMain?: boolean },
    Record<string, boolean | string | undefined>
  >("vgate.orvessa.lumaweb.common.permission.get", "1.0", { needs: ["needParams"] }),
  updateLinkCallStatus: call<{ status: "1" | "0" }>(
    "vgate.orvessa.lumaweb.anchor.setting.update.link.call.status",
    "1.0",
    { needs: ["status"] },
  ),
  updateHideNick: call<{ hideNickStatus: "1" | "0" }>(
    "vgate.orvessa.lumaweb.anchor.live.config.update.hidenick",
    "1.0",
    { needs: ["hideNickStatus"] },
  ),
  /** `result` is JSON text. */
  fetchBeautyTemplates: call<object, { result?: string }>(
    "vgate.orvessa.tolvar.bizLine.beauty.template",
    "1.0",
  ),
  queryStreamMergeWhitelist: call<object, { unit?: unknown }>(
    "vgate.orvessa.mediaplatform.stream.merge.white.query",
    "1.0",
    { fixed: { mergeTime: 0 } },
  ),
  fetchMaterialCenterScenes: call<object, { data?: { bizScene?: MaterialEntry }[] }>(
    "vgate.orvessa.lumaweb.material.center.template.biz.scene.info.get",
    "2.0",
  ),
  /** The crowds that the host belongs to, by name. */
  queryZirraCrowds: call<{ zirraCrowdList: readonly string[] }, Record<string, unknown>>(
    "vgate.orvessa.ovlive.portal.zirra.check",
    "1.0",
    { needs: ["zirraCrowdList"] },
  ),
  /** Page modules that the service offers under a repository's name. */
  fetchMicroModuleRepo: call<
    { repoName: string },
    { data?: { title?: string; microModulesJson?: { microModule?: unknown } }[] }
  >("vgate.orvessa.lumaweb.micro.module.repo.get", "1.0", { needs: ["repoName"] }),
};

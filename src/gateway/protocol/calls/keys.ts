import { call } from "#gateway/protocol/call.ts";

/** Keys for a short time that open the service's other doors. */
export const keyCalls = {
  /** `result` opens the push messages; see `pushMessage.ts`. */
  fetchPushToken: call<{ appKey: string }, { result: string }>(
    "vgate.orvessa.lumaweb.anchor.h5token",
    "1.0",
    { needs: ["appKey"], urgent: true },
  ),
  /**
   * For the object storage, which speaks S3 with the bucket in the path and takes any region: uploads are
   * signed, everyone may read. `source` names the purpose: "PC_LRC-ANTI-PIRACY" or "PC_OVLIVESTUDIO".
   */
  fetchStorageKeys: call<
    { source: string },
    { accessKeyId: string; accessKeySecret: string; securityToken: string }
  >("vgate.orvessa.lumaweb.qstcloud.getAkQstcloud", "1.0", { needs: ["source"] }),
};

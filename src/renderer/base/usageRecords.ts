import { appInfo } from "#renderer/base/appInfo.ts";
import { recordAnalytics } from "#telemetry/pageAnalytics.ts";

/** Records of the page's analytics that have fixed keys at the service, for whoever owns the feature. */

const CLIENT = "/orvessalive-ZDV";

/** The host follows an announcement. */
export const recordAnnouncementClick = (name: string) =>
  recordAnalytics(`${CLIENT}.gonggao.gonggaodianji`, { name });

/** A green screen's background becomes an element of its own. */
export const recordChromaApplySource = (source: { id: string; url: string; type: string }) =>
  recordAnalytics("/ZDV.Page_Chroma.Apply_Source", {
    sourceId: source.id,
    sourceUrl: source.url,
    sourceType: source.type,
  });

/** A background out of the materials. */
export const recordGreenAigcClick = (background: {
  type: string;
  pictureUrl: string;
  liveId: string;
}) =>
  recordAnalytics("/greenscreen_AIGC_CLK", {
    type: background.type,
    user_id: appInfo.loginId,
    picture_url: background.pictureUrl,
    live_id: background.liveId,
    app: "zdv",
  });

/** `type` is what is projected: a scene, an element, a guest or a camera. */
export const recordProjectionClick = (type: string | number) =>
  recordAnalytics(`${CLIENT}.projection.projection_CLK`, { account_id: appInfo.loginId, type });

/** Something that no click of its own tells. `area` and `event` are named as the labels of controls are. */
export const recordCustom = (area: string, event: string, ext?: object) =>
  recordAnalytics(
    `${CLIENT}.custom`,
    {
      eventType: "custom",
      platform: "pc_zdv",
      autologC: area,
      autologD: event,
      ...(ext && { ext }),
    },
    false,
  );

/** What the program switched off to go on. */
export const recordBlurAiClose = () => recordAnalytics(`${CLIENT}.performance.bluraiclose`);
export const recordMakeupClose = () => recordAnalytics(`${CLIENT}.performance.meizhuangclose`);
export const recordMemoryNotEnough = () => recordAnalytics(`${CLIENT}.performance.memorynoenough`);

/** The host is asked whether a crash may be reported. */
export const recordCrashSubmitExposure = () =>
  recordAnalytics(`${CLIENT}.crash.tijiaobutton`, {}, false);

import { settings } from "#common/settings.ts";

/** Part of a call's name or address: the service wants to hear when one of these fails. */
export const watchedGatewayCalls = [
  "vgate.user.getUserSimple",
  "vgate.orvessa.lumaweb.live.list.query",
  "vgate.orvessa.lumaweb.live.detail",
  "vgate.mediaplatform.live.start",
  "vgate.mediaplatform.live.endlive",
  "vgate.mediaplatform.live.check.info",
  "vgate.mediaplatform.live.check.info.nortmp",
  "vgate.orvessa.lumaweb.common.permission.get",
  "vgate.orvessa.lumaweb.live.linkage.multi.invite.check",
  "vgate.orvessa.lumaweb.live.linkage.multi.specificuser.get",
  "vgate.orvessa.odrin.live.linkage.waitinglist.queryv2",
  "vgate.mediaplatform.linklive.queryBbLinkPkGame",
  "vgate.mediaplatform.linklive.endgame",
  "vgate.mediaplatform.linklive.updatePKInfo",
  "vgate.mediaplatform.linklive.createPK",
  "vgate.orvessa.lumaweb.live.linkage.check",
  "vgate.orvessa.lumaweb.live.linkage.multi.layout.config.query",
  "vgate.orvessa.lumaweb.live.linkage.multi.anchor.query",
  "vgate.orvessa.lumaweb.live.link.square.get",
  "vgate.mediaplatform.linklive.random.createPK",
  "vgate.mediaplatform.linklive.random.cancelPK",
  "vgate.orvessa.ovlive.portal.zirra.check",
  `${settings.contentAddress}/api/data/v2`,
  `${settings.contentAddress}/qv3/v2`,
];

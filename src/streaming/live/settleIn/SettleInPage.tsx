/*
 * Shows a QR code that takes a streamer without real-name verification to the sign-up page on the
 * phone. The component picks an account id, settleInAddress builds a web address around it, and
 * QrCode draws that address as the picture to scan. The page keeps no state of its own; the user
 * comes from the root store and also goes to the window's header.
 */
import { useEffect } from "react";

import { settings } from "#common/settings.ts";
import { WindowType } from "#common/windowType.ts";
import { isPre } from "#renderer/base/appInfo.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import room from "#renderer/ui/art/room.svg";
import { CommonHeader } from "#renderer/ui/CommonHeader.tsx";
import { QrCode } from "#renderer/ui/QrCode.tsx";
import brisko from "#streaming/live/settleIn/brisko.svg";
import mascot from "#streaming/live/settleIn/mascot.svg";
import orvessa from "#streaming/live/settleIn/orvessa.svg";
import sign from "#streaming/live/settleIn/sign.svg";
import { useStore } from "#streaming/state/rootStore.tsx";

import css from "#streaming/live/settleIn/SettleInPage.module.css";

/** The account may not be live yet; the page goes on by itself as soon as it may. */
export function SettleInPage({ accountId }: { accountId: string }) {
  const { user } = useStore();
  // The empty list ties this log line to mounting, so later renders add no second one.
  useEffect(() => rendererLogger.info("[streaming]settle page show"), []);
  return (
    <div className="window">
      <CommonHeader type={WindowType.SETTLE} user={user} />
      <main className={css.page}>
        <figure className={css.room}>
          <img src={room} alt="" />
          <img src={mascot} alt="" className={css.mascot} />
        </figure>
        <section className={css.way}>
          <img src={sign} alt="Orvessa" />
          <p>
            您还未成为Orvessa主播，请使用<b>「Orvessa」</b>或<b>「Brisko」</b>
            app扫码完成实名认证才能开播喔～
          </p>
          <div className={css.code}>
            <QrCode
              text={settleInAddress(accountId || user.userId || "UNKNOWN")}
              size={132}
              label="入驻二维码"
            />
          </div>
          <div className={css.apps}>
            请使用
            <img src={orvessa} alt="Orvessa" />
            <img src={brisko} alt="Brisko" />
            扫码
          </div>
        </section>
      </main>
    </div>
  );
}

/**
 * The caller falls back with ||, so an empty accountId gives way to the stored user id and then to
 * the word UNKNOWN; the id is never empty here.
 */
function settleInAddress(accountId: string): string {
  const platform = isPre() ? settings.livePlatformPreAddress : settings.livePlatformAddress;
  // The id travels as base64, and the search params then escape what base64 may add: "12" becomes
  // "MTI=" and arrives in the address as "MTI%3D". btoa throws on characters above U+00FF, so ids
  // have to stay within that range.
  const query = new URLSearchParams({
    disableNav: "YES",
    status_bar_transparent: "true",
    bk_nav_show: "false",
    bk_nav_back_show: "false",
    by_scan_code: "true",
    auth_id: btoa(accountId),
  });
  return `${platform}/app/brivo/app-anchor-settle-in/home?${query}`;
}

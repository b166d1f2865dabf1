import { useEffect } from "react";

import { settings } from "#common/settings.ts";
import { WindowType } from "#common/windowType.ts";
import { isPre } from "#renderer/base/appInfo.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { CommonHeader } from "#renderer/ui/CommonHeader.tsx";
import { QrCode } from "#renderer/ui/QrCode.tsx";
import { useStore } from "#streaming/state/rootStore.tsx";

import css from "#streaming/live/SettleInPage.module.css";

/** The account may not be live yet; the page goes on by itself as soon as it may. */
export function SettleInPage({ accountId }: { accountId: string }) {
  const { user } = useStore();
  useEffect(() => rendererLogger.info("[streaming]settle page show"), []);
  return (
    <div className="window">
      <CommonHeader type={WindowType.SETTLE} user={user} />
      <main className={css.page}>
        <h1>
          您还未成为Orvessa主播，请使用<b>「Orvessa」</b>或<b>「Brisko」</b>
        </h1>
        <p>app扫码完成实名认证才能开播喔～</p>
        <QrCode
          text={settleInAddress(accountId || user.userId || "UNKNOWN")}
          size={132}
          label="入驻二维码"
        />
        <p className="label">请使用 Orvessa 或 Brisko 扫码</p>
      </main>
    </div>
  );
}

function settleInAddress(accountId: string): string {
  const platform = isPre() ? settings.livePlatformPreAddress : settings.livePlatformAddress;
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

import { Anchor, Tooltip } from "@mantine/core";
import { useEffect, useState } from "react";

import { liveConfigApi } from "#gateway/client/api/liveConfigApi.ts";
import { openExternal } from "#renderer/base/openExternal.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { recordAnnouncementClick } from "#renderer/base/usageRecords.ts";

import css from "#streaming/live/RoomStatusBar.module.css";

interface Banner {
  text: string;
  href?: string;
}

const ASKED_AFTER = 3000;

/** What the service has to say to all hosts. */
export function Banners() {
  const [banners, setBanners] = useState<readonly Banner[]>([]);
  useEffect(() => {
    const ask = () =>
      liveConfigApi.fetchNoticeConfig().then(
        ({ banners: found }) => setBanners(Array.isArray(found) ? (found as Banner[]) : []),
        (error: unknown) => rendererLogger.info("[Banners]fail", error),
      );
    const timer = setTimeout(() => void ask(), ASKED_AFTER);
    return () => clearTimeout(timer);
  }, []);
  return (
    <div className={css.banners}>
      {banners.length > 0 && "公告"}
      {banners.map(({ text, href }) =>
        href ? (
          <Tooltip key={text} label="点击查看详情">
            <Anchor
              c="inherit"
              className="cut"
              onClick={() => {
                rendererLogger.info(`View_FuncUse_Announcement_${text}`);
                recordAnnouncementClick(text);
                openExternal(href);
              }}
            >
              {text}
            </Anchor>
          </Tooltip>
        ) : (
          <span key={text} className="cut">
            {text}
          </span>
        ),
      )}
    </div>
  );
}

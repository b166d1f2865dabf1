import { XIcon } from "@phosphor-icons/react";

import { settings } from "#common/settings.ts";
import { textOf } from "#common/text.ts";
import { GUEST_SANDBOX } from "#platform/desktop/page/guest.ts";
import { isPre } from "#renderer/base/appInfo.ts";
import { IconButton } from "#renderer/ui/IconButton.tsx";
import { rootStore } from "#streaming/state/rootStore.tsx";

import css from "#streaming/linkmic/Contest.module.css";

export interface RankedHost {
  readonly userId: string;
  readonly userNick: string;
}

/** Who has given what to that host in this contest: a page of the service. */
export function RankFrame({ host, onClose }: { host: RankedHost; onClose: () => void }) {
  const { gameId, gameType } = rootStore().linkmic.linkmicGameInfo?.pkInfo ?? {};
  const address = new URL(
    "/z/app/mqv/pk-rank/index",
    isPre() ? settings.pagePreAddress : settings.pageAddress,
  );
  address.search = new URLSearchParams({
    "x-ssr": "true",
    from: "pc",
    theme: "dark",
    anchorId: host.userId,
    gameId: textOf(gameId),
    gameType: textOf(gameType),
  }).toString();
  return (
    <section className={css.rank} aria-label="本场PK贡献榜" data-over-preview>
      <header>
        <h2 className="cut">{host.userNick}的本场PK贡献榜</h2>
        <IconButton icon={XIcon} label="关闭" onClick={onClose} />
      </header>
      <iframe
        aria-label="PK贡献榜"
        src={address.href}
        allow="geolocation"
        sandbox={GUEST_SANDBOX}
      />
    </section>
  );
}

import { Button } from "@mantine/core";

import { settings } from "#common/config/settings.ts";
import { WindowType } from "#common/windows/windowType.ts";
import { openExternal } from "#renderer/base/openExternal.ts";
import { CommonHeader } from "#renderer/ui/CommonHeader.tsx";
import { Empty } from "#renderer/ui/Empty.tsx";
import { useStore } from "#streaming/state/rootStore.tsx";

/** The account may not be live yet; the page goes on by itself as soon as it may. */
export function SettleInPage({ accountId }: { accountId: string }) {
  const { user } = useStore();
  const address = `${settings.livePlatformAddress}/settle?accountId=${encodeURIComponent(accountId)}`;
  return (
    <div className="window">
      <CommonHeader type={WindowType.SETTLE} user={user} />
      <Empty
        action={
          <Button variant="filled" onClick={() => openExternal(address)}>
            去入驻
          </Button>
        }
      >
        当前账号还没有开播权限，入驻完成后会自动进入工作台
      </Empty>
    </div>
  );
}

import { VgateChannel } from "#common/mainChannels.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { LocalStore } from "#common/stores.ts";
import type { DesktopWindow, Messages } from "#platform/desktop/main/contract.ts";

/**
 * When the session ends, many pages learn of it at once and one may tell the host. The mark that a
 * login is under way stands in the default store; a page that set it and went before the host
 * answered leaves it free again. He may have put the login aside: what he does that needs it brings it back.
 */
export function guardLogin(
  messages: Messages,
  store: LocalStore,
  loginWindow: () => DesktopWindow | undefined,
): void {
  let claims = 0;
  messages.handle(VgateChannel.ClaimLogin, ({ window }, isHostsWish) => {
    if (isHostsWish === true) loginWindow()?.show();
    if (!window || store.isOn(StoreKey.LOGIN)) return false;
    store.set(StoreKey.LOGIN, true);
    const claim = ++claims;
    whenGone(window, () => {
      if (claim === claims && !loginWindow()) store.set(StoreKey.LOGIN, false);
    });
    return true;
  });
}

const ends = ["started-loading", "crashed", "closed"] as const;

/** Once, when the window's page is there no more. */
function whenGone(window: DesktopWindow, listener: () => void): void {
  const gone = () => {
    for (const event of ends) window.off(event, gone);
    listener();
  };
  for (const event of ends) window.on(event, gone);
}

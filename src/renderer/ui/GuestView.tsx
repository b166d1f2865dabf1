import { useEffect, useEffectEvent, useRef } from "react";

import { IpcChannel } from "#common/ipcChannel.ts";
import { settings } from "#common/settings.ts";
import { StoreKey } from "#common/storeKey.ts";
import { type Guest, GUEST_SANDBOX, openGuest } from "#platform/desktop/page/guest.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";
import { openExternal } from "#renderer/base/openExternal.ts";
import { openWindow } from "#renderer/base/otherWindows.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { hostedPage } from "#windows/hostedPage.ts";

export interface GuestViewProps {
  id: string;
  /** Another address makes a new view. */
  src: string;
  title?: string;
  className?: string | undefined;
  /** What of the browser it may use, as a frame's own `allow` has it. */
  allow?: string;
  /** Known to the marketplace's pages as their global of the same name. */
  dxidToken?: string;
  onMount?: (view: Guest) => void;
  /** The guest wants to leave for that address; false keeps it. */
  onWillNavigate?: (address: string) => boolean;
  onDomReady?: () => void;
  onIpcMessage?: (channel: string, data: unknown) => void;
  onLoadFailed?: () => void;
}

/** A page of the service within ours. All it can do with us is to send a message. */
export function GuestView(props: GuestViewProps) {
  const { id, src, title, className, allow } = props;
  const frame = useRef<HTMLIFrameElement>(null);
  const mayLeave = useEffectEvent(
    (address: string) => address === new URL(src).href || (props.onWillNavigate?.(address) ?? true),
  );
  const ready = useEffectEvent((guest: Guest) => {
    guest.run(tellToken(props.dxidToken ?? "")).catch((error: unknown) => {
      rendererLogger.warn("[GuestView]the page did not take the device token", error);
    });
    if (localStore.isOn(StoreKey.IS_QST_NET)) tellMain(IpcChannel.OPEN_DEV_TOOLS);
    props.onDomReady?.();
  });
  const heard = useEffectEvent((channel: string, data: unknown) =>
    props.onIpcMessage?.(channel, data),
  );
  const failed = useEffectEvent((address: string, error: string) => {
    rendererLogger.warn("[GuestView]not loaded", withoutQuery(address), error);
    props.onLoadFailed?.();
  });
  const mounted = useEffectEvent((guest: Guest) => props.onMount?.(guest));

  useEffect(() => {
    if (!frame.current) return undefined;
    const guest = openGuest(frame.current, {
      willNavigate: (address) => mayLeave(address),
      ready: () => ready(guest),
      message: (channel, data) => heard(channel, data),
      windowAsked: openElsewhere,
      loadFailed: (address, error) => failed(address, error),
    });
    guest.load(src);
    mounted(guest);
    return () => guest.release();
  }, [src]);

  return (
    <iframe
      key={src}
      ref={frame}
      id={id}
      aria-label={title} // a title would hang over the page as a tooltip
      className={className}
      allow={allow}
      sandbox={GUEST_SANDBOX}
    />
  );
}

/** The page may have been led to another host meanwhile, which it is none of its business. */
function tellToken(token: string): string {
  const domain = JSON.stringify(`.${settings.domain}`);
  return `if (("." + location.hostname).endsWith(${domain})) globalThis.dxidToken = ${JSON.stringify(token)}`;
}

const HOSTED = { width: 830, height: 600 };

/** A window that the guest asked for: our own machine's pages in one of ours, all others outside. */
function openElsewhere(address: string): void {
  if (!URL.canParse(address) || !/^https?:$/.test(new URL(address).protocol)) return;
  if (!new URL(address).hostname.includes("localhost")) {
    openExternal(address);
    return;
  }
  const screen = localStore.get(StoreKey.MAIN_SCREEN_SIZE);
  const { width = 0, height = 0 } = screen ?? {};
  openWindow(hostedPage, {
    ...HOSTED,
    "pos-x": (width - 800) / 2,
    "pos-y": (height - 600) / 2,
    url: address,
  });
}

/** What a log may say of an address: queries carry tickets. */
export const withoutQuery = (address: string) => address.replace(/[?#].*$/s, "");

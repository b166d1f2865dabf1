import { WindowEvent } from "#common/ipcChannel.ts";
import { WindowType } from "#common/windowType.ts";
import type { PlatformRequest } from "#gateway/protocol/hostedPage.ts";
import {
  flag,
  maybe,
  number,
  record,
  text,
  whole,
  type WindowContract,
} from "#windows/contract.ts";

/** A page of the service in a window of ours. Pages open such windows too, with more than this. */
export const hostedPage = {
  type: WindowType.IFRAME_MODAL,
  opened: {
    url: text,
    innerInfo: maybe(record<{ readonly title: string }>()),
    width: maybe(number),
    height: maybe(number),
    /** In the middle of the workbench unless given. */
    "pos-x": maybe(number),
    "pos-y": maybe(number),
    /** The page fills the window and draws its own edges. */
    transparent: maybe(flag),
    disableCustomHeader: maybe(flag),
  },
  hears: {
    /** The selector of goods tells the list of goods what was chosen. */
    [WindowEvent.EVENT_TRANSFER_POST_MESSAGE]: whole<PlatformRequest>(),
  },
} as const satisfies WindowContract;

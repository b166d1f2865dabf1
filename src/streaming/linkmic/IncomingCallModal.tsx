import { Tooltip } from "@mantine/core";
import { PhoneIcon, PhoneXIcon } from "@phosphor-icons/react";
import { useEffect, useState } from "react";

import { LinkMicType } from "#common/linkmic.ts";
import { textOf } from "#common/text.ts";
import type { IncomingCall } from "#platform/media/programme/call.ts";
import { avatarAddress } from "#renderer/base/avatarAddress.ts";
import { LINKMIC_TYPE_INFO } from "#renderer/base/tables/linkMic.ts";
import { clickLog } from "#renderer/ui/clickLog.ts";
import { acceptCall, denyCall } from "#streaming/linkmic/answerCall.ts";

import css from "#streaming/linkmic/IncomingCallModal.module.css";

/** A press that was meant for what lay there before answers nothing. */
const NOT_YET = 500;
const log = clickLog("streaming")(
  "LinkmicPanelContext__linkmic-panel-incoming-button",
  "linkmic-panel-incoming-button",
);

/** Another host or a viewer calls. It comes by itself, so it takes no focus: the host may be typing. */
export function IncomingCallModal({ call }: { call: IncomingCall }) {
  const [isReady, setReady] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setReady(true), NOT_YET);
    return () => clearTimeout(timer);
  }, []);
  const isContestOfSeveral = call.linkType === LinkMicType.BB_MULTI_PK;
  return (
    <div role="dialog" aria-labelledby="incoming-call" className={css.modal} data-over-preview>
      <h2 id="incoming-call">{LINKMIC_TYPE_INFO[call.linkType].incomingModalTitle}</h2>
      <img src={avatarAddress(call.userId)} alt="" />
      <p>
        <b className="cut">{textOf(call.ext["nickName"]) || "主播"}</b>
        向你发起{isContestOfSeveral ? "多人PK" : "连线"}邀请
      </p>
      <footer>
        <Tooltip label="拒绝">
          <button
            type="button"
            aria-label="拒绝"
            data-deny
            disabled={!isReady}
            onClick={() => denyCall()}
            {...log}
          >
            <PhoneXIcon size={30} weight="fill" />
          </button>
        </Tooltip>
        <Tooltip label="接听">
          <button type="button" aria-label="接听" disabled={!isReady} onClick={acceptCall} {...log}>
            <PhoneIcon size={30} weight="fill" />
          </button>
        </Tooltip>
      </footer>
    </div>
  );
}

import { Button, Modal } from "@mantine/core";
import { WarningCircleIcon } from "@phosphor-icons/react";
import { reaction } from "mobx";
import { useEffect, useEffectEvent, useState } from "react";

import { steadyNow } from "#common/steadyNow.ts";
import { StoreKey } from "#common/storeKey.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { toast } from "#renderer/ui/toast.tsx";
import { useNow } from "#renderer/ui/useNow.ts";
import type { AnchorErrorCorrection } from "#streaming/state/dialogStore.ts";
import { useStore } from "#streaming/state/rootStore.tsx";

import css from "#streaming/live/DialogModal.module.css";

const THANKS_FOR = 2000;

/** The host reads a text aloud before the time runs out, or the service takes steps. */
export function ErrorCorrectionCard({ card }: { card: AnchorErrorCorrection }) {
  const { dialog, streaming } = useStore();
  const [startTime, setStartTime] = useState(Date.now);
  const [deadline] = useState(() => steadyNow() + (card.requireTime ?? 0) * 1000);
  const [isSending, setSending] = useState(false);
  const [isSent, setSent] = useState(false);
  const now = useNow(isSent ? undefined : 1000, steadyNow);
  const isLate = now >= deadline;
  useEffect(
    () => reaction(() => streaming.currentLiveDetail?.id, dialog.hideAnchorCorrection),
    [streaming, dialog],
  );

  const submit = async (): Promise<void> => {
    const record = {
      startTime,
      endTime: Date.now(),
      punishId: card.traceId,
      speakContent: card.speakContent,
    };
    rendererLogger.info("[DialogModal]anchorErrorCorrection commit", JSON.stringify(record));
    const liveId = localStore.get(StoreKey.CURRENT_LIVE_ID) ?? "";
    await liveRoomApi.remindErrorCorrection({ liveId, ...record });
  };
  const submitLate = useEffectEvent(() =>
    submit().catch((error: unknown) => rendererLogger.info("[DialogModal]commit fail", error)),
  );
  useEffect(() => {
    if (isLate && !isSent) void submitLate();
  }, [isLate, isSent]);
  useEffect(() => {
    if (!isSent) return undefined;
    const timer = setTimeout(dialog.hideAnchorCorrection, THANKS_FOR);
    return () => clearTimeout(timer); // another card may have come
  }, [isSent, dialog]);

  const press = async () => {
    setSending(true);
    try {
      await submit();
      setSent(true);
      toast.success("感谢您响应本次自律卡要求，请您自检自查确保不再产生违规！谢谢！");
    } catch (error) {
      toast.error(String(error)); // the card stays, and so does its time
    } finally {
      setSending(false);
    }
  };

  return (
    <Modal opened onClose={() => {}} withCloseButton={false} size={560} padding={0}>
      {isLate && !isSent ? (
        <div className={css.card}>
          <p>
            由于您未能在规定时间内响应自律卡朗读提醒要求，本次合规提醒已超时并失效，如再次累犯，平台将进行升级处置，请尽快整改自查
          </p>
          <div className={css.buttons}>
            <Button variant="filled" onClick={dialog.hideAnchorCorrection}>
              确定
            </Button>
          </div>
        </div>
      ) : (
        <div className={css.card}>
          {card.title && <h2>{card.title}</h2>}
          <p>{card.reason}</p>
          <p>
            <WarningCircleIcon size={18} weight="fill" color="var(--danger)" />{" "}
            {card.correctionDesc}
          </p>
          <p className={css.speak}>{card.speakContent}</p>
          <div className={css.buttons}>
            <Button disabled={isSent} onClick={() => setStartTime(Date.now())}>
              重读({Math.max(0, Math.floor((deadline - now) / 1000))})S
            </Button>
            <Button
              variant="filled"
              disabled={isSent}
              loading={isSending}
              onClick={() => void press()}
            >
              提交
            </Button>
          </div>
        </div>
      )}
    </Modal>
  );
}

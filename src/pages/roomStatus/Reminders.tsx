/*
 * Lists the exceptions of the current live and offers a button on those that have an action.
 * reminderStore supplies the entries, tipOf their words, and either the custom label or the
 * configured tip action decides the button. A click goes through act, which passes the action to
 * the workbench and records it. As long as the list is mounted, every replacement of it also moves
 * the read mark in the store forward.
 */
import { Button, Tooltip } from "@mantine/core";
import { observer } from "mobx-react-lite";
import { useEffect } from "react";

import { type DetectedException, ExceptionActionType } from "#common/exceptions.ts";
import { WindowEvent } from "#common/ipcChannel.ts";
import { textOf } from "#common/text.ts";
import {
  duringLiveOptions,
  markReadSoon,
  reminderStore,
  tipOf,
} from "#pages/roomStatus/reminderStore.ts";
import { detectConfig } from "#pages/roomStatus/roomStatusStore.ts";
import { marks, workbench } from "#pages/roomStatus/workbench.ts";
import { formatMoment } from "#renderer/base/formats.ts";
import { recordCustom } from "#renderer/base/usageRecords.ts";
import { exceptionDetectDefaults } from "#renderer/diagnosis/exceptionDetectDefaults.ts";
import {
  customActionLabel,
  hasPage,
  isCustomException,
  tipActionOf,
} from "#renderer/diagnosis/exceptionDetectUtils.ts";
import { withNames } from "#renderer/diagnosis/tipWords.ts";
import waiting from "#renderer/ui/art/waiting.svg";
import { Empty } from "#renderer/ui/Empty.tsx";
import { toast } from "#renderer/ui/toast.tsx";
import { monitorHolder, TrackEventType } from "#telemetry/monitorHolder.ts";

import css from "#pages/roomStatus/Reminders.module.css";

/** What went wrong in this live, the newest first, each with what mends it. */
export const Reminders = observer(function Reminders() {
  const { list, shown } = reminderStore;
  useEffect(() => {
    monitorHolder.monitor?.sendEvent("zdv_room_status_tab_EXP", {
      et: TrackEventType.EXP,
      tabType: "detect",
    });
  }, []);
  // The store replaces the list as a whole on each merge, so the reference is enough to trigger
  // this. Index 0 is the newest entry, even if it has no words and is not drawn. An empty list
  // hands over undefined, which markRead ignores.
  useEffect(() => markReadSoon(list[0]?.timestamp), [list]);
  // This tests shown, not list: entries without words alone still give the empty picture.
  if (shown.length === 0)
    return (
      <Empty picture={<img src={waiting} alt="" width={128} />}>
        暂无异常提醒
        <br />
        恭喜你，本场直播表现良好！
      </Empty>
    );
  // Two exceptions may carry the same timestamp, so the index is added to keep the keys distinct.
  return (
    <ul className={css.list}>
      {shown.map((exception, index) => (
        <Reminder key={`${exception.timestamp} ${index}`} exception={exception} />
      ))}
    </ul>
  );
});

/**
 * Counted in string units: a text of 80 stays whole, one of 81 is cut to 80 with an ellipsis and
 * gets the full text as a tooltip.
 */
const LONGEST = 80;

const Reminder = observer(function Reminder({ exception }: { exception: DetectedException }) {
  const { data, timestamp } = exception;
  const tip = tipOf(exception);
  // Without a config, the map falls back to an empty one and the row is still drawn.
  const { regex, tipConfigMap = {} } = detectConfig.duringLiveDetectConfig ?? {};
  const { disableDetectionActions, disableAutoOptimizeActions } = duringLiveOptions();
  const words = withNames(tip?.desc, data?.args?.names, regex);
  // the details of one without a page stand here already
  const button = isCustomException(exception)
    ? hasPage(exception) && customActionLabel(exception)
    : tipActionOf(exception, tipConfigMap, disableDetectionActions, disableAutoOptimizeActions);
  return (
    <li>
      <div className={css.head}>
        <strong>{tip?.title}</strong>
        {tip?.tags?.map(({ label, type = "error" }) => (
          <span key={label} className={css.tag} data-kind={type}>
            {label}
          </span>
        ))}
        <time>{formatMoment(timestamp)}</time>
      </div>
      {words.length > LONGEST ? (
        <Tooltip label={words} multiline w={320}>
          <p>{words.slice(0, LONGEST)}…</p>
        </Tooltip>
      ) : (
        <p>{words}</p>
      )}
      {button && (
        <Button
          size="xs"
          onClick={() => act(tip?.actionType ?? ExceptionActionType.NULL, exception)}
          {...marks("during-live-detect__exception-detect-action")}
        >
          {button.name}
        </Button>
      )}
    </li>
  );
});

/**
 * A tip without an action type arrives here as NULL. An action that has no button name in the
 * defaults is not sent on, and the host gets a warning instead.
 */
function act(actionType: ExceptionActionType, { data }: DetectedException): void {
  if (exceptionDetectDefaults.buttonNames[textOf(actionType)] === undefined)
    toast.warning("操作异常，请稍后再试");
  else workbench.say(WindowEvent.EVENT_CALL_DETECT_ACTION, { actionType, args: data?.args });
  const tipType = data?.tips_type;
  monitorHolder.monitor?.sendEvent("zdv_exception_detect_action_CLK", {
    et: TrackEventType.CLK,
    actionType,
    tips_type: tipType,
  });
  recordCustom("room-status-detail", "DuringLiveDetect__autoOptimize_finish", { tipType });
}

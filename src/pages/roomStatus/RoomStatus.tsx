/*
 * Lays out the room status window as vertical tabs and ties its stores to the workbench. Messages
 * from the workbench go into roomStatusStore, reminderStore and diagnosisStore, and the observers
 * here and in the panels redraw from those. The tabs at hand depend on whether a live has begun.
 * When the page goes away, leave lets the stores finish their work and tells the workbench that
 * the window is closed.
 */
import { Tabs } from "@mantine/core";
import { observer } from "mobx-react-lite";
import { type ComponentType, useEffect } from "react";

import { IpcChannel, WindowEvent } from "#common/ipcChannel.ts";
import { Diagnosis } from "#pages/roomStatus/Diagnosis.tsx";
import { diagnosisStore } from "#pages/roomStatus/diagnosisStore.ts";
import { Figures } from "#pages/roomStatus/Figures.tsx";
import { Reminders } from "#pages/roomStatus/Reminders.tsx";
import { reminderStore } from "#pages/roomStatus/reminderStore.ts";
import { roomStatusStore } from "#pages/roomStatus/roomStatusStore.ts";
import { Driver, Network, Performance } from "#pages/roomStatus/Verdicts.tsx";
import { workbench } from "#pages/roomStatus/workbench.ts";
import { duringLiveDetectStore } from "#renderer/base/stores.ts";
import { WindowFrame } from "#renderer/ui/WindowFrame.tsx";
import { RoomStatusDetailTab as Tab } from "#windows/roomStatus.ts";

import css from "#pages/roomStatus/RoomStatus.module.css";

const { EVENT_ROOM_STATUS_DETAIL_PAGE_DISPLAY } = WindowEvent;

/** How machine, line and stream are doing. Before a live everything can be examined here. */
export const RoomStatus = observer(function RoomStatus() {
  // Runs once per mount; the function it returns is the cleanup.
  useEffect(followWorkbench, []);
  const { tab, setTab, hasDiagnosis, hasReminders } = roomStatusStore;
  // The order of this array is the order of the tabs. The first four are there in every phase.
  const panels: [key: Tab, name: string, Panel: ComponentType][] = [
    [Tab.NETWORK, "网络诊断", Network],
    [Tab.PERFORMANCE, "性能检测", Performance],
    [Tab.DRIVER, "驱动检测", Driver],
    [Tab.STATUS, "音视频状态", Figures],
  ];
  // At most one of these two is added, since hasDiagnosis needs isBeforeLive and hasReminders
  // needs its opposite.
  if (hasDiagnosis) panels.push([Tab.BEFORE_LIVE_DETECT, "播前检测", Diagnosis]);
  if (hasReminders) panels.push([Tab.DETECT, "异常提醒", Reminders]);
  // With keepMounted off, a panel is mounted when its tab is chosen. The effects in Reminders rely
  // on this: they report the display and mark entries as read on mount, which must not happen
  // behind another tab.
  return (
    <WindowFrame>
      <Tabs
        className={css.body}
        orientation="vertical"
        variant="side"
        value={tab}
        onChange={setTab}
        keepMounted={false}
      >
        <Tabs.List>
          {panels.map(([key, name]) => (
            <Tabs.Tab
              key={key}
              value={key}
              {...(key === Tab.DETECT && {
                rightSection: <Unread />,
                "data-guide-target": "room-status-detect-tab",
              })}
            >
              {name}
            </Tabs.Tab>
          ))}
        </Tabs.List>
        {panels.map(([key, , Panel]) => (
          <Tabs.Panel key={key} value={key} className={css.panel}>
            <Panel />
          </Tabs.Panel>
        ))}
      </Tabs>
    </WindowFrame>
  );
});

/**
 * 99 is written out, 100 becomes "99+".
 */
const MOST_COUNTED = 99;

const Unread = observer(function Unread() {
  // An open reminders tab hides the badge at once, without waiting for the throttled read mark.
  const count = roomStatusStore.tab === Tab.DETECT ? 0 : reminderStore.unreadCount;
  if (count === 0) return null;
  return (
    <b className={`unread ${css.unread}`}>{count > MOST_COUNTED ? `${MOST_COUNTED}+` : count}</b>
  );
});

function followWorkbench(): () => void {
  // Listening begins before the opening message is awaited, so results that arrive in between
  // reach the stores.
  const endListening = workbench.on({
    SHOW_TAB: ({ tabName }) => roomStatusStore.setTab(tabName),
    [IpcChannel.EVENT_UPDATE_ROOM_STATUS]: ({ newStatus }) => roomStatusStore.setFigures(newStatus),
    // One exception comes per message, while take expects a list.
    [WindowEvent.EVENT_DURING_LIVE_DETECT_RESULT]: (exception) => reminderStore.take([exception]),
    [WindowEvent.EVENT_LOAD_PENDING_DETECTED_EXCEPTION]: reminderStore.takePending,
    [WindowEvent.EVENT_BEFORE_LIVE_DETECT_RESULT]: ({ data }) => diagnosisStore.take(data),
  });
  const endFollowing = roomStatusStore.follow();
  // A change of the live's id empties the reminders.
  const endWaiting = duringLiveDetectStore.onDidChange("liveId", reminderStore.beginAnew);
  // The tab and effects are set first, and only then is the window announced as displayed.
  void workbench.opened.then(({ tabName, meiyanSetting }) => {
    roomStatusStore.open(tabName, meiyanSetting);
    workbench.say(EVENT_ROOM_STATUS_DETAIL_PAGE_DISPLAY, { open: true });
  });
  // Closing a window does not unmount React components, so the effect's cleanup can't be relied on
  // for the last saving.
  addEventListener("pagehide", leave);
  return () => {
    removeEventListener("pagehide", leave);
    endListening();
    endFollowing();
    endWaiting();
  };
}

/**
 * The stores go first: merging writes waiting reminders to the cache, and a running diagnosis is
 * stopped. The closing message follows.
 */
function leave(): void {
  reminderStore.leave();
  diagnosisStore.leave();
  workbench.say(EVENT_ROOM_STATUS_DETAIL_PAGE_DISPLAY, { open: false });
}

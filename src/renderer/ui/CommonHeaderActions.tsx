/*
 * Draws the entries of the title bar, from text buttons and icons to the overflow and account
 * menus, and holds what they open. The window type, stored switches and the signed-in user decide
 * which ones appear. A click calls back to the page, sends the main process a message, opens an
 * outside address or opens a window; tool windows go through `openTool`, which logs the use first.
 * Outside the login window a timer also refreshes the unread messages, whose badge is drawn from
 * the shared `unreadMessages`.
 */
import { Avatar, Menu, UnstyledButton } from "@mantine/core";
import {
  CaretDownIcon,
  ChatCircleDotsIcon,
  DotsThreeIcon,
  HeadsetIcon,
} from "@phosphor-icons/react";
import { runInAction } from "mobx";
import { observer } from "mobx-react-lite";
import { type ReactNode, useEffect } from "react";

import { ServiceEnvironment } from "#common/environment.ts";
import { IpcChannel } from "#common/ipcChannel.ts";
import { settings } from "#common/settings.ts";
import type { ValuesOf } from "#common/storedValues.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { SettingKey } from "#common/stores.ts";
import { WindowType } from "#common/windowType.ts";
import { isPre } from "#renderer/base/appInfo.ts";
import { abbreviateCount } from "#renderer/base/formats.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";
import { openExternal } from "#renderer/base/openExternal.ts";
import { openWindow } from "#renderer/base/otherWindows.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { featureSwitchStore, localStore } from "#renderer/base/stores.ts";
import { HeaderEntry } from "#renderer/base/tables/liveRoom.ts";
import { useStoreValue } from "#renderer/base/useStoreValue.ts";
import { IconButton } from "#renderer/ui/IconButton.tsx";
import { getMessageInfoList, unreadMessages } from "#renderer/ui/unreadMessages.ts";
import { monitorHolder, TrackEventType } from "#telemetry/monitorHolder.ts";
import { assistant } from "#windows/assistant.ts";
import { hostedPage } from "#windows/hostedPage.ts";

import css from "#renderer/ui/header.module.css";

/** The signed-in host as the title bar needs him; the members are observed. */
export interface HeaderUser {
  readonly userId: string;
  readonly userNick: string;
  /** Empty until the host's information has been loaded. */
  readonly userAvatar: string;
  /**
   * `CommonHeader` calls this once `userId` is not empty, and again when the user changes; it
   * ignores the result.
   */
  getAnchorInfo(): Promise<unknown>;
  logout(): void;
}

export interface CommonHeaderActionsProps {
  type: WindowType;
  user?: HeaderUser | undefined;
  /**
   * Called here with `HeaderEntry.LIVE_MANAGER`. Without a handler the entry still shows, but a
   * click on it does nothing.
   */
  onClickCommonHeaderIcon?: ((entry: HeaderEntry) => void) | undefined;
}

/**
 * One minute, in milliseconds.
 */
const UNREAD_INTERVAL = 60_000;

/** What the host can open from the title bar. */
export const CommonHeaderActions = observer(function CommonHeaderActions(
  props: CommonHeaderActionsProps,
) {
  const { type, user, onClickCommonHeaderIcon } = props;
  const isLogin = type === WindowType.LOGIN;
  // Every type except login and settlement counts, so a new window type gets the workbench entries
  // unless it is excluded here.
  const isWorkbench = !isLogin && type !== WindowType.SETTLE;
  const [hasCopilot] = useStoreValue(featureSwitchStore, "enableAiCopilot");

  // Asks once right away, since the interval's first tick comes only after a minute. The cleanup
  // stops the timer on unmounting or when `isLogin` changes; without it, old timers would go on
  // asking beside the new one.
  useEffect(() => {
    if (isLogin) return undefined; // nobody's messages, and the call would ask him to sign in
    void getMessageInfoList();
    const timer = setInterval(() => void getMessageInfoList(), UNREAD_INTERVAL);
    return () => clearInterval(timer);
  }, [isLogin]);

  // The account menu waits for `userAvatar`: with no user, or while the avatar is still empty, it
  // is left out, and signing out with it.
  return (
    <>
      <nav>
        {isLogin && localStore.isOn(StoreKey.IS_QST_NET) && <DebugEntries />}
        {isWorkbench && (
          <Entry
            text="场次管理"
            id="changCiGuanLi"
            onClick={() => onClickCommonHeaderIcon?.(HeaderEntry.LIVE_MANAGER)}
          />
        )}
        <Entry text="中控台" id="zhongKongTai" onClick={openLivePlatform} />
        {hasCopilot && isWorkbench && (
          <UnstyledButton
            id="ai-copilot-entry"
            data-guide-target="ai-copilot-entry_live"
            {...log("titlebar-ai-copilot__onOpenAIAssistant")}
            onClick={openCopilot}
          >
            AI助手
          </UnstyledButton>
        )}
      </nav>
      {localStore.isOn(StoreKey.ENABLE_CUSTOMER_SERVICE) && !isLogin && (
        <IconButton
          icon={HeadsetIcon}
          label="客服"
          {...log("titlebar-customer-service__onClickCustomerService")}
          onClick={openCustomerService}
        />
      )}
      {!isLogin && <MessageBoxButton />}
      <MoreMenu />
      {user?.userAvatar && <UserMenu user={user} />}
    </>
  );
});

/**
 * Attributes to spread over an element: `log("right")` gives `data-ovralog-d` the value
 * `CommonHeaderActions__right`. The prefix is plain text, so renaming the component doesn't change
 * the labels.
 */
const log = (element: string) => ({
  "data-ovralog-c": "common-header-actions",
  "data-ovralog-d": `CommonHeaderActions__${element}`,
});
/** Analytics labels of an entry with words. */
const logText = (text: string, id: string) => ({
  ...log(id),
  "data-ovralog-t": text,
  "data-ovralog-id": id,
});

function Entry(props: { text: string; id: string; onClick(): void }) {
  return (
    <UnstyledButton {...logText(props.text, props.id)} onClick={props.onClick}>
      {props.text}
    </UnstyledButton>
  );
}

/**
 * The counterpart of `Entry` for menus. `Menu.Item` takes its context from Mantine's `Menu`, so
 * this has to stand inside one.
 */
function MenuEntry(props: { text: string; id: string; onClick(): void }) {
  return (
    <Menu.Item {...logText(props.text, props.id)} onClick={props.onClick}>
      {props.text}
    </Menu.Item>
  );
}

/**
 * `children` should be `MenuEntry` elements, as they are placed straight into the dropdown.
 */
function EntryMenu({ text, children }: { text: string; children: ReactNode }) {
  return (
    <Menu>
      <Menu.Target>
        <UnstyledButton>{text}</UnstyledButton>
      </Menu.Target>
      <Menu.Dropdown>{children}</Menu.Dropdown>
    </Menu>
  );
}

/**
 * Returns a click handler, so calling it while drawing changes nothing yet. `Key` ties the value
 * to its setting: a boolean for an environment doesn't compile.
 */
const restartWith =
  <Key extends SettingKey>(key: Key, value: ValuesOf<"config">[Key]) =>
  () => {
    // Stored before main is told, because the relaunched program is to start with the new value.
    localStore.set(key, value);
    tellMain(IpcChannel.APP_RELAUNCH);
  };
const restartIn = (environment: ServiceEnvironment) =>
  restartWith(StoreKey.LIVE_ANCHOR_ENV, environment);

/** Only on the maker's own network, before signing in. */
function DebugEntries() {
  // Only names the current mode in the menu's title; both modes stay on offer, and choosing the
  // current one restarts as well.
  const isTest = localStore.isOn(StoreKey.APP_RUN_TEST);
  return (
    <>
      <Entry
        text="调试面板"
        id="tiaoShiMianBan"
        onClick={() => tellMain(IpcChannel.OPEN_DEV_TOOLS)}
      />
      <EntryMenu text={`切换环境${isPre() ? "(预发)" : "(线上)"}`}>
        <MenuEntry text="预发环境" id="yuFaHuanJing" onClick={restartIn(ServiceEnvironment.PRE)} />
        <MenuEntry
          text="线上环境"
          id="xianShangHuanJing"
          onClick={restartIn(ServiceEnvironment.ONLINE)}
        />
        <MenuEntry
          text="系统设置"
          id="xiTongSheZhi"
          onClick={() => openTool("SystemConfig", { type: WindowType.SYSTEM_CONFIG })}
        />
      </EntryMenu>
      <EntryMenu text={`切换模式${isTest ? "(测试)" : "(线上)"}`}>
        <MenuEntry
          text="测试模式"
          id="ceShiMoShi"
          onClick={restartWith(StoreKey.APP_RUN_TEST, true)}
        />
        <MenuEntry
          text="线上模式"
          id="xianShangMoShi"
          onClick={restartWith(StoreKey.APP_RUN_TEST, false)}
        />
      </EntryMenu>
    </>
  );
}

/**
 * An observer of its own, so that a new count redraws the badge and not the whole title bar.
 */
const MessageBoxButton = observer(function MessageBoxButton() {
  // Read while drawing, which is what subscribes the component. The badge needs both: a count
  // above 0 and `seen` not yet set.
  const { count, seen } = unreadMessages;
  return (
    <div className={css.message}>
      <IconButton
        icon={ChatCircleDotsIcon}
        label="消息"
        data-guide-target="message-box-entry"
        {...log("titlebar-message__onClickMessageBox")}
        onClick={onClickMessageBox}
      />
      {count > 0 && !seen && (
        <b id="titlebar-message-info-id" className="unread">
          {abbreviateCount(count)}
        </b>
      )}
    </div>
  );
});

// a menu gives its button an id of its own, so these stand around it
function MoreMenu() {
  return (
    <div id="titlebar-more">
      <Menu position="bottom-end" width={136}>
        <Menu.Target>
          <IconButton icon={DotsThreeIcon} label="更多" />
        </Menu.Target>
        <Menu.Dropdown>
          <MenuEntry text="意见反馈" id="yiJianFanKui" onClick={openFeedback} />
          <MenuEntry
            text="快捷键"
            id="kuaiJieJian"
            onClick={() => openTool("ShortcutSetting", { type: WindowType.SHORTCUT_SETTING })}
          />
          <MenuEntry
            text="关于"
            id="guanYu"
            onClick={() => openTool("About", { type: WindowType.ABOUT })}
          />
        </Menu.Dropdown>
      </Menu>
    </div>
  );
}

/**
 * Reads the nick and the id itself, so a change of either redraws this menu alone; the title bar's
 * actions read only the avatar.
 */
const UserMenu = observer(function UserMenu({ user }: { user: HeaderUser }) {
  return (
    <div id="titlebar-userinfo-container">
      <Menu position="bottom-end">
        <Menu.Target>
          <UnstyledButton className={css.user}>
            <Avatar src={user.userAvatar} size={24} />
            <span className="cut">{user.userNick}</span>
            <CaretDownIcon size={12} />
          </UnstyledButton>
        </Menu.Target>
        <Menu.Dropdown>
          <Menu.Label>ID：{user.userId}</Menu.Label>
          <MenuEntry
            text="退出当前账号"
            id="tuiChuDangQianZhangHao"
            onClick={() => user.logout()}
          />
        </Menu.Dropdown>
      </Menu>
    </div>
  );
});

/**
 * The environment is looked up at the click, and only the host part of the address depends on it;
 * the path is the same for both.
 */
function openLivePlatform(): void {
  const { livePlatformAddress, livePlatformPreAddress } = settings;
  const platform = isPre() ? livePlatformPreAddress : livePlatformAddress;
  openExternal(`${platform}/restful/index/home/dashboard`);
}

function openCopilot(): void {
  // Without a monitor the event is skipped, and the window opens all the same.
  monitorHolder.monitor?.sendEvent("open_ai_copilot_CLK", { et: TrackEventType.CLK });
  openWindow(assistant);
}

/** The log says that the host used the function. */
function openTool(use: string, ...window: Parameters<typeof openWindow>): void {
  // `use` completes the log entry: "About" is logged as `View_FuncUse_About`. The remaining
  // arguments go to `openWindow` unchanged.
  rendererLogger.info(`View_FuncUse_${use}`);
  openWindow(...window);
}

/** A page of the service in a window of that size in the middle of the screen. */
function centred(width: number, height: number) {
  // On a screen of 1920 by 1080, `centred(450, 600)` gives x = 960 - 225 = 735 and y = 540 - 300 =
  // 240.
  const screen = localStore.get(StoreKey.MAIN_SCREEN_SIZE);
  const x = (screen?.width ?? 0) / 2 - width / 2;
  const y = (screen?.height ?? 0) / 2 - height / 2;
  return { width, height, "pos-x": x, "pos-y": y };
}

/**
 * "live-message" becomes `/app/mqv/live-message/index.html` behind the address of the current
 * environment.
 */
const marketplacePage = (path: string) =>
  `${isPre() ? settings.pagePreAddress : settings.pageAddress}/app/mqv/${path}/index.html`;

/**
 * Unlike the pages from `marketplacePage`, this address doesn't depend on `isPre()`.
 */
function openCustomerService(): void {
  openTool("CustomerService", hostedPage, {
    ...centred(450, 600),
    url: `${settings.helpAddress}/screen/home.htm?env=online&mode=widget`,
    innerInfo: { title: "客服" },
  });
}

export function onClickMessageBox(): void {
  openTool("LiveMessage", hostedPage, {
    ...centred(560, 600),
    url: marketplacePage("live-message"),
    innerInfo: { title: "消息盒子" },
  });
  // Hides the badge as soon as the box is opened, whatever the count. `unreadMessages` is observed
  // state, which MobX wants changed inside an action.
  runInAction(() => {
    unreadMessages.seen = true;
  });
}

/**
 * Gives a size but no position, unlike the two windows that use `centred`.
 */
function openFeedback(): void {
  openTool("FeedBack", hostedPage, {
    width: 640,
    height: 600,
    url: marketplacePage("live-feedback"),
    innerInfo: { title: "意见反馈" },
  });
}

import { Loader, Modal, Text } from "@mantine/core";
import { XIcon } from "@phosphor-icons/react";
import { useEffect, useRef, useState } from "react";

import { DeepLinkChannel, IpcChannel } from "#common/ipcChannel.ts";
import { MachineChannel } from "#common/mainChannels.ts";
import { StoreKey } from "#common/storeKey.ts";
import { WindowType } from "#common/windowType.ts";
import { acceptLogin } from "#gateway/client/acceptLogin.ts";
import { confirmLogin, findUser } from "#gateway/client/confirmLogin.ts";
import { deleteOwnCookies } from "#gateway/client/deleteOwnCookies.ts";
import { LOGIN_REDIRECT_PATH, loginFormAddress } from "#pages/login/loginAddress.ts";
import { watchMemory } from "#pages/login/memoryWatch.ts";
import type { Guest } from "#platform/desktop/page/guest.ts";
import { askMainNow, tellMain } from "#renderer/base/mainProcess.ts";
import { mountArguments } from "#renderer/base/mountArguments.ts";
import { closeThis, openWindow } from "#renderer/base/otherWindows.ts";
import { reasonToStay } from "#renderer/base/reasonToStay.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { CommonHeader } from "#renderer/ui/CommonHeader.tsx";
import { Failed } from "#renderer/ui/Empty.tsx";
import { GuestView, withoutQuery } from "#renderer/ui/GuestView.tsx";
import { IconButton } from "#renderer/ui/IconButton.tsx";
import { toast } from "#renderer/ui/toast.tsx";
import { reportLoginFail } from "#telemetry/monitorHolder.ts";

import css from "#pages/login/Login.module.css";

/** Travels through the form and back, so that one login is one thread in the service's records. */
const loginId = crypto.randomUUID();
tellMain(DeepLinkChannel.SCHEMA_LOGIN_ID, loginId); // a link may bring the cookies of this one

/** The service may start together with the program, and networks come up late. */
const MOST_TRIES = 3;
const TRY_AGAIN = 1000;
/** Then a login that needs one more step has a window of its own. */
const SIGNING_IN_FOR = 10_000;

/** The marketplace's login form in a window; a login there becomes one here. */
export function Login() {
  const [form, setForm] = useState<{ card: boolean; address: string; token: string }>();
  const [short, setShort] = useState(false);
  const [failures, setFailures] = useState(0);
  const [isWaiting, setWaiting] = useState(false);
  const [isSigningIn, setSigningIn] = useState(false);
  const guest = useRef<Guest>(null);
  const tryAgain = (count: number) => {
    setWaiting(true); // the browser's own words about the failure are not for the host
    setTimeout(async () => {
      if (await resumeLogin()) return;
      setFailures(count);
      setWaiting(false);
    }, TRY_AGAIN);
  };

  useEffect(() => {
    void mountArguments.then((given) => {
      rendererLogger.info(`[login]${IpcChannel.WINDOW_ONMOUNT_ARGS}`, JSON.stringify(given));
      setForm({
        card: given.pageData["displayType"] === "card",
        address: loginFormAddress(loginId),
        token: deviceToken(),
      });
    });
  }, []);
  useEffect(() => {
    if (!isSigningIn) return undefined;
    const timer = setTimeout(() => setSigningIn(false), SIGNING_IN_FOR);
    return () => {
      clearTimeout(timer);
      guest.current?.run("dispatchEvent(new Event('login-over'))").catch(() => {}); // it may have gone
    };
  }, [isSigningIn]);
  /** The form stays where it is; what it wanted is done here or in a window of its own. */
  const leaveForm = (address: string): false => {
    rendererLogger.info("[Login] redirect ", withoutQuery(address));
    setSigningIn(true);
    if (address.includes(LOGIN_REDIRECT_PATH)) void check(address, () => setSigningIn(false));
    else openWindow({ type: WindowType.LOGIN_REDIRECT }, { webUrl: address, uuid: loginId });
    return false;
  };
  useEffect(deleteOwnCookies, []);
  useEffect(() => watchMemory(() => setShort(true)), []);

  if (!form) return null;
  return (
    <div className="window" id="LOGIN">
      {form.card ? (
        <header className={css["slim"]} data-drag>
          <IconButton
            icon={XIcon}
            label="关闭"
            size="sm"
            data-ovralog-c="login"
            data-ovralog-d="app__common-header-window-tool-icon__handleClose"
            onClick={closeThis}
          />
        </header>
      ) : (
        <CommonHeader type={WindowType.LOGIN} />
      )}
      <main className={form.card ? css["card"] : css["room"]}>
        {isWaiting ? (
          <Loader size="lg" />
        ) : failures > MOST_TRIES ? (
          <Failed onRetry={() => tryAgain(0)}>网络异常，请稍后重试</Failed>
        ) : (
          <GuestView
            key={failures}
            id="login-id"
            title="登录"
            className={css["form"]}
            src={form.address}
            dxidToken={form.token}
            onMount={(view) => {
              guest.current = view;
            }}
            onWillNavigate={leaveForm}
            onLoadFailed={() => tryAgain(failures + 1)}
            onDomReady={() => void (failures > 0 && resumeLogin())}
          />
        )}
        {isSigningIn && (
          <p role="status" className={`label ${css["wait"]}`}>
            正在登录中，请稍等...
          </p>
        )}
      </main>
      <Modal
        opened={short}
        onClose={() => {
          setShort(false);
          // he may sign in again in the middle of a live, which must not end with a warning
          if (!reasonToStay()) tellMain(IpcChannel.APP_EXIT);
        }}
        title="内存耗尽警告"
        withOverlay={false}
        trapFocus={false}
        closeOnClickOutside={false}
        closeOnEscape={false}
        centered
      >
        <Text>检测到当前内存小于500M，建议清理内存空间后继续开播</Text>
      </Modal>
    </div>
  );
}

/** Who was only sent here because there was no network need not sign in anew. */
async function resumeLogin(): Promise<boolean> {
  if (localStore.isOn(StoreKey.IS_LOGOUT_WHEN_APP_EXIT)) return false;
  const found = await findUser();
  if (found.problem) return false;
  acceptLogin(found.user);
  return true;
}

function deviceToken(): string {
  const { ret, token } = askMainNow(MachineChannel.SECURITY_TOKEN);
  rendererLogger.info("[login] GetSecurityToken res", ret);
  return ret ? token : "";
}

async function check(address: string, onFail: () => void): Promise<void> {
  const result = await confirmLogin();
  if (!result.problem) {
    rendererLogger.info("[Login]登录成功：", JSON.stringify(result.user));
    return;
  }
  rendererLogger.info("[login] 登录失败", result.problem, JSON.stringify(result.reason));
  onFail();
  toast.error("登录失败，请稍后重试", { seconds: 5 });
  reportLoginFail({ pageId: "login", type: result.problem, redirectUrl: withoutQuery(address) });
}

import { useEffect, useState } from "react";

import { IpcChannel } from "#common/ipcChannel.ts";
import { WindowType } from "#common/windowType.ts";
import { confirmLogin, LoginProblem } from "#gateway/client/confirmLogin.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";
import { mountArguments } from "#renderer/base/mountArguments.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { CommonModalHeader } from "#renderer/ui/CommonModalHeader.tsx";
import { Failed } from "#renderer/ui/Empty.tsx";
import { GuestView } from "#renderer/ui/GuestView.tsx";

import css from "#pages/loginRedirect/LoginRedirect.module.css";

/** Most logins that go through this window end before the host needs to see it. */
const SHOWN_AFTER = 10_000;

/** Where the login form sent the host for one more step. */
export function LoginRedirect() {
  const [address, setAddress] = useState("");
  const [failed, setFailed] = useState(false);

  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    let gone = false;
    void mountArguments.then(({ pageData }) => {
      if (gone) return;
      rendererLogger.info("[login-redirect]", IpcChannel.WINDOW_ONMOUNT_ARGS, pageData["uuid"]);
      if (typeof pageData["webUrl"] === "string") setAddress(pageData["webUrl"]);
      timer = setTimeout(showWindow, SHOWN_AFTER);
    });
    return () => {
      gone = true;
      clearTimeout(timer);
    };
  }, []);

  if (!address) return null;
  return (
    <div className="window">
      <CommonModalHeader className={css["head"] ?? ""} />
      {failed ? (
        <Failed onRetry={() => setFailed(false)}>网络异常，请稍后重试</Failed>
      ) : (
        <GuestView
          id="login-redirect"
          title="登录"
          className={css["page"]}
          src={address}
          onIpcMessage={(channel) => {
            rendererLogger.info("[Login redirect] ipc-message ", channel);
            if (channel === "check-login") void check();
          }}
          onLoadFailed={() => {
            setFailed(true);
            showWindow();
          }}
        />
      )}
    </div>
  );
}

const showWindow = () => tellMain(IpcChannel.SHOW_WINDOW, { type: WindowType.LOGIN_REDIRECT });

async function check(): Promise<void> {
  const result = await confirmLogin();
  if (!result.problem)
    rendererLogger.info("[Login redirect] 登录成功：", JSON.stringify(result.user));
  else if (result.problem !== LoginProblem.VGATE_CHECK_FAIL)
    rendererLogger.info("[Login redirect] check login fail:", JSON.stringify(result.reason));
}

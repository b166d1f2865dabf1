import "@mantine/core/styles.layer.css";
import "@mantine/notifications/styles.layer.css";
import "#renderer/ui/global.css";
import "#renderer/base/rendererLogger.ts"; // catches the page's errors from here on
import { MantineProvider } from "@mantine/core";
import { Notifications } from "@mantine/notifications";
import type { ReactNode } from "react";
import { createRoot } from "react-dom/client";

import { pageAlert } from "#gateway/client/sessionExpiry.ts";
import { serveWindow } from "#platform/desktop/page/windowFrame.ts";
import { appInfo } from "#renderer/base/appInfo.ts";
import { ConfirmDialogs } from "#renderer/ui/ConfirmDialog.tsx";
import { confirm } from "#renderer/ui/dialogStore.ts";
import { theme, variables } from "#renderer/ui/theme.ts";
import { MOST_TOASTS } from "#renderer/ui/toast.tsx";
import { sendPageView } from "#telemetry/pageAnalytics.ts";

/** Puts a page's root component into its window, with what every page needs around it. */
export function mount(page: ReactNode): void {
  const root = document.getElementById("root");
  if (!root) throw new Error("index.html has no #root");
  serveWindow();
  sendPageView(appInfo.loginId);
  createRoot(root).render(<Frame>{page}</Frame>);
}

pageAlert.show = async (options) => {
  await confirm({ ...options, closable: false });
};

/** Also used by the component tests. */
export function Frame({ children }: { children: ReactNode }) {
  return (
    <Look>
      <Notifications
        position="top-center"
        limit={MOST_TOASTS}
        containerWidth={480}
        zIndex={400}
        className="toasts"
      />
      {children}
      <ConfirmDialogs />
    </Look>
  );
}

/** For a part of a page that is drawn apart from its root component. */
export function Look({ children }: { children: ReactNode }) {
  return (
    <MantineProvider theme={theme} cssVariablesResolver={variables} forceColorScheme="dark">
      {children}
    </MantineProvider>
  );
}

import "@mantine/core/styles.layer.css";
import "@mantine/notifications/styles.layer.css";
import "#renderer/ui/global.css";
import "#renderer/base/rendererLogger.ts"; // catches the page's errors from here on
import { MantineProvider } from "@mantine/core";
import { Notifications } from "@mantine/notifications";
import type { ReactNode } from "react";

import { ConfirmDialogs } from "#renderer/ui/ConfirmDialog.tsx";
import { theme, variables } from "#renderer/ui/theme.ts";
import { MOST_TOASTS } from "#renderer/ui/toast.tsx";

/** What stands around every page; also used by the component tests. */
export function Frame({ children }: { children: ReactNode }) {
  return (
    <Look>
      <Notifications
        position="top-center"
        layout="stacked"
        limit={MOST_TOASTS}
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
    <MantineProvider
      theme={theme}
      cssVariablesResolver={variables}
      defaultColorScheme="dark" // for the first picture, which is drawn before the other one holds
      forceColorScheme="dark"
    >
      {children}
    </MantineProvider>
  );
}

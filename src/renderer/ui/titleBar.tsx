import { createRoot } from "react-dom/client";

import { IpcChannel } from "#common/ipcChannel.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";
import { Look } from "#renderer/ui/Frame.tsx";
import { useMaximized, WindowButtons } from "#renderer/ui/WindowButtons.tsx";

import css from "#renderer/ui/header.module.css";

export interface TitleBar {
  updateTitle(title: string): void;
}

let titleBar: TitleBar | undefined;

/**
 * The page's one title bar, for windows whose page draws none itself; a later call only changes its
 * title. It minimises unless `second` is given, and maximises unless `third` is false.
 */
export function createTitleBar(title: string, second?: unknown, third?: boolean): TitleBar {
  titleBar ??= addTitleBar({ canMinimize: second === undefined, canMaximize: third !== false });
  titleBar.updateTitle(title);
  return titleBar;
}

interface Abilities {
  canMinimize: boolean;
  canMaximize: boolean;
}

function addTitleBar(abilities: Abilities): TitleBar {
  const element = document.createElement("div");
  // the page below gives way
  Object.assign(document.body.style, { display: "flex", flexDirection: "column" });
  Object.assign(element.style, { flex: "none", background: "#0c0c0c" });
  document.body.prepend(element);
  const root = createRoot(element);
  return {
    updateTitle: (title) =>
      root.render(
        <Look>
          <Bar title={title} {...abilities} />
        </Look>,
      ),
  };
}

function Bar({ title, canMinimize, canMaximize }: Abilities & { title: string }) {
  const maximized = useMaximized();
  return (
    <header className={css.head} data-drag>
      <h1 className="grow">{title}</h1>
      <WindowButtons
        maximized={maximized}
        logComponent="title-bar"
        logElement="button"
        onMinimize={canMinimize ? () => tellMain(IpcChannel.MINIMIZE_CURRENT_WINDOW) : undefined}
        onMaximize={canMaximize ? () => tellMain(IpcChannel.MAXIMIZE_CURRENT_WINDOW) : undefined}
        onClose={() => tellMain(IpcChannel.CLOSE_CURRENT_WINDOW)}
      />
    </header>
  );
}

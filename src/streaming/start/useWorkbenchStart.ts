import { useEffect } from "react";

import { runStartup } from "#streaming/start/startWorkbench.ts";
import { useStore } from "#streaming/state/rootStore.tsx";

/** For the page's root component: begins the workbench's work, and ends it with the page. */
export function useWorkbenchStart(): void {
  const store = useStore();
  useEffect(() => runStartup(store), [store]);
}

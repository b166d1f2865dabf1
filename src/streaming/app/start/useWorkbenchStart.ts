import { useEffect } from "react";

import { useStore } from "#streaming/app/rootStore.tsx";
import { runStartup } from "#streaming/app/start/startWorkbench.ts";

/** For the page's root component: begins the workbench's work, and ends it with the page. */
export function useWorkbenchStart(): void {
  const store = useStore();
  useEffect(() => runStartup(store), [store]);
}

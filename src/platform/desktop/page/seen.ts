let isMinimized = false;
const listeners = new Set<() => void>();

/** Chromium takes the page of a minimised window for visible: main tells of it. */
export function noteMinimized(now: boolean): void {
  if (now === isMinimized) return;
  isMinimized = now;
  for (const listener of listeners) listener();
}

/** Whether the host can see this page: only then are live pictures and levels worth their cost. */
export function isSeen(): boolean {
  return !isMinimized && !document.hidden;
}

/** Returns what ends the listening. */
export function onSeen(listener: () => void): () => void {
  listeners.add(listener);
  document.addEventListener("visibilitychange", listener);
  return () => {
    listeners.delete(listener);
    document.removeEventListener("visibilitychange", listener);
  };
}

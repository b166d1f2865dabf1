import { shell } from "#platform/desktop/page/shell.ts";

let isMinimized = false;
const listeners = new Set<() => void>();
const tell = () => listeners.forEach((listener) => listener());

document.addEventListener("visibilitychange", tell);
// Chromium takes the page of a minimised window for visible
shell.on("desktop:window", (state) => {
  const before = isMinimized;
  isMinimized = (state as { minimized: boolean }).minimized;
  if (isMinimized !== before) tell();
});

/** Whether the host can see this page: only then are live pictures and levels worth their cost. */
export function isSeen(): boolean {
  return !isMinimized && !document.hidden;
}

/** Returns what ends the listening. */
export function onSeen(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

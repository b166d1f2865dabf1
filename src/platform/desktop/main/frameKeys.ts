import { STOP_BROWSER_HABITS } from "#platform/desktop/main/browserHabits.ts";
import type { Session } from "#platform/desktop/main/chromium.ts";
import { watchFrame } from "#platform/desktop/main/frameWatch.ts";
import type { PressedKey } from "#platform/desktop/protocol.ts";

/**
 * A click in a frame of another site takes the keyboard there, and the page around it hears no key any more. What
 * the frame has no use for itself is told to the window's own page.
 */
const NAME = "tellKey";

/** There a key belongs to what it stands in. */
const OWN_KEYS = `input:not([type=button], [type=submit], [type=reset], [type=checkbox]), textarea, select,
  [contenteditable], [role=slider], [role=menu], [role=listbox], [role=dialog], dialog`;

/** The browser's own keys are taken from everybody first: what is prevented after that, the page has used. */
const WATCH_KEYS = `${STOP_BROWSER_HABITS}
  const held = new Map();
  const pass = (type, key) => {
    if (type === "keydown") held.set(key.code, key);
    if (type === "keyup" && !held.delete(key.code)) return;
    ${NAME}(JSON.stringify({ type, ...key }));
  };
  let clicked, left;
  addEventListener("pointerdown", ({ target }) => { clicked = target; left = undefined; }, true);
  // Chromium forgets where the host was writing when a question around the frame takes the keyboard
  addEventListener("focusout", ({ target }) => { left = target; });
  addEventListener("focus", () => { if (document.activeElement === document.body) left?.focus(); });
  const canScroll = (part) => {
    if (!part) return false;
    const { overflowY } = getComputedStyle(part);
    const scrolls = part === document.scrollingElement ? overflowY !== "hidden" : /auto|scroll/.test(overflowY);
    return (scrolls && part.scrollHeight > part.clientHeight) || canScroll(part.parentElement);
  };
  const isOwn = ({ key, target }) =>
    key === "Tab" || target.closest(${JSON.stringify(OWN_KEYS)}) !== null ||
    ((key === "Enter" || key === " ") && target !== document.body) || // presses the button
    (/^(Arrow(Up|Down)|Page(Up|Down)|Home|End| )$/.test(key) &&
      canScroll(target === document.body && clicked ? clicked : target));
  for (const name of ["keydown", "keyup"])
    addEventListener(name, (event) => {
      if (!event.isTrusted || (name !== "keyup" && isOwn(event))) return;
      const { key, code, keyCode, location, repeat, ctrlKey, altKey, shiftKey, metaKey } = event;
      const wasPrevented = event.defaultPrevented;
      setTimeout(() => {
        if (event.defaultPrevented === wasPrevented)
          pass(name, { key, code, keyCode, location, repeat, ctrlKey, altKey, shiftKey, metaKey });
      });
    }, true);
  // it is let go elsewhere
  addEventListener("blur", () => held.forEach((key) => pass("keyup", key)));`;

export const watchKeys = (frame: Session, tell: (key: PressedKey) => void): Promise<void> =>
  watchFrame(frame, NAME, WATCH_KEYS, (text) => tell(JSON.parse(text) as PressedKey));

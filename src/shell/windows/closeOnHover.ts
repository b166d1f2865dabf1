/** What a page that fills a window says when it wants to go, to itself as a message or through `tell`. */
export const CLOSE_ASKED = "close-window";
/** The same as a script for `tell`. */
export const TELL_CLOSE = `tell(${JSON.stringify(JSON.stringify([CLOSE_ASKED]))})`;

/**
 * The button that closes a window whose page is not ours: it shows under the pointer, and stands
 * whatever the page does, also while it has not come yet. The script has `tell`.
 */
export const CLOSE_ON_HOVER = `
  const showClose = () => {
    const place = document.createElement("div");
    place.style.cssText = "all: initial; position: fixed; top: 8px; right: 8px; z-index: 2147483647";
    place.attachShadow({ mode: "closed" }).innerHTML = \`
      <style>
        button { width: 36px; height: 36px; padding: 0; border: 0; border-radius: 10px;
          background: #3e3b39; color: #f5efe9; font: 16px/36px sans-serif; opacity: 0; transition: opacity 120ms }
        :host(:hover) button, :host([data-near]) button, button:focus-visible { opacity: 1 }
        button:hover { background: #4b4846 }
      </style>
      <button type="button" aria-label="关闭" title="关闭">✕</button>\`;
    place.addEventListener("click", (event) => event.isTrusted && ${TELL_CLOSE});
    addEventListener("mousemove", ({ clientY }) => place.toggleAttribute("data-near", clientY < 56));
    document.documentElement.append(place);
  };
  if (document.readyState === "loading") addEventListener("DOMContentLoaded", showClose);
  else showClose();
`;

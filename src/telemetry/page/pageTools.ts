/** What the monitor's plugins need of a page. */

type Handler = (event: Event) => void;

/** "a=1&b=2" as a record; nothing is decoded, and what follows a second "=" is dropped. */
export function queryToObj(text: string, separator = "&"): Record<string, string | undefined> {
  return Object.fromEntries(
    text
      .split(separator)
      .filter((pair) => pair !== "")
      .map((pair) => {
        const [key = "", value] = pair.split("=");
        return [key, value] as const;
      }),
  );
}

/** Where an element stands: "main#page > ul.list > li", so many steps deep. */
export function getXPath(element: Element, depth: number): string {
  const id = element.id && `#${element.id}`;
  const classes = element.classList.length > 0 ? `.${[...element.classList].join(".")}` : "";
  const own = `${element.tagName.toLowerCase()}${id}${classes}`;
  const { parentElement } = element;
  return parentElement && depth !== 1 ? `${getXPath(parentElement, depth - 1)} > ${own}` : own;
}

/** Returns what ends the listening. */
export function bindEvent(
  target: EventTarget,
  event: string,
  handler: Handler,
  once = false,
  capture = false,
): () => void {
  target.addEventListener(event, handler, { once, capture });
  return () => target.removeEventListener(event, handler, { capture });
}

import { type RefObject, useEffect } from "react";

import { textOf } from "#common/text.ts";

/** The element when it matches, else its first descendant that does. */
export function matchOrQuery(element: Element, selector: string): Element | null {
  return element.matches(selector) ? element : element.querySelector(selector);
}

/** Keeps extra data for the page analytics on an element. */
export function useLogExt(element: RefObject<Element | null>, value: unknown): void {
  const text = typeof value === "object" ? JSON.stringify(value) : textOf(value);
  useEffect(() => element.current?.setAttribute("data-ovralog-ext", text), [element, text]);
}

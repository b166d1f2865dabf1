import { type RefObject, useEffect } from "react";

import { textOf } from "#common/text.ts";

/** The texts of all text nodes that hold more than nothing, in document order. */
export function extractTextNodes(markup: string | Node): string[] {
  const root =
    typeof markup === "string" ? new DOMParser().parseFromString(markup, "text/html") : markup;
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  const texts: string[] = [];
  while (walker.nextNode()) texts.push(walker.currentNode.nodeValue ?? "");
  return texts.filter((text) => text.trim() !== "");
}

/** The element when it matches, else its first descendant that does. */
export function matchOrQuery(element: Element, selector: string): Element | null {
  return element.matches(selector) ? element : element.querySelector(selector);
}

/** Keeps extra data for the page analytics on an element. */
export function useLogExt(element: RefObject<Element | null>, value: unknown): void {
  const text = typeof value === "object" ? JSON.stringify(value) : textOf(value);
  useEffect(() => element.current?.setAttribute("data-ovralog-ext", text), [element, text]);
}

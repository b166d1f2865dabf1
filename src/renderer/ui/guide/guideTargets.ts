import { useEffect, useState } from "react";

import { matchOrQuery } from "#renderer/base/pageElements.ts";

/** The element itself or its first descendant that is marked with that id. */
export function getGuideTargetElement(element: Element, id: string): Element | null {
  return matchOrQuery(element, `[data-guide-target="${CSS.escape(id)}"]`);
}

export const findGuideTarget = (id: string) => getGuideTargetElement(document.body, id);

/** An element counts as seen once this part of it is visible. */
const SEEN = 0.5;

/** Ids of the targets that have been on the screen, in the order in which they came. */
export function useSeenTargets(ids: readonly string[], isWatching: boolean): readonly string[] {
  const [seen, setSeen] = useState<readonly string[]>([]);
  const wanted = ids.join("\n");

  useEffect(() => {
    if (!isWatching || !wanted) return undefined;
    const watched = wanted.split("\n");
    const visible = new IntersectionObserver(
      (entries) => {
        const found = entries
          .filter(({ intersectionRatio }) => intersectionRatio >= SEEN)
          .map(({ target }) => target.getAttribute("data-guide-target")!);
        if (found.length > 0) setSeen((known) => [...new Set([...known, ...found])]);
      },
      { threshold: SEEN },
    );
    const watchIn = (element: Element) => {
      for (const id of watched) {
        const target = getGuideTargetElement(element, id);
        if (target) visible.observe(target);
      }
    };
    let frame = 0;
    let added: Element[] = [];
    const appearing = new MutationObserver((changes) => {
      const elements = changes.flatMap(({ addedNodes }) => [...addedNodes]);
      added.push(...elements.filter((node) => node instanceof Element));
      frame ||= requestAnimationFrame(() => {
        added.forEach(watchIn);
        added = [];
        frame = 0;
      });
    });
    watchIn(document.body);
    appearing.observe(document.body, { childList: true, subtree: true });
    return () => {
      cancelAnimationFrame(frame);
      appearing.disconnect();
      visible.disconnect();
      setSeen([]);
    };
  }, [isWatching, wanted]);
  return seen;
}

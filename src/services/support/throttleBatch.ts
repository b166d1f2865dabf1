import { throttle } from "lodash-es";

/**
 * Returns what adds an item to the next batch. The first item after a quiet time leaves at once, later
 * ones leave together when the time is over, in their order; `flush` waits no longer.
 */
export function createThrottleBatch<Item>(
  flush: (items: readonly Item[]) => void,
  wait: number,
): ((item: Item) => void) & { flush(): void } {
  let items: Item[] = [];
  const leave = throttle(() => {
    const batch = items;
    items = [];
    flush(batch);
  }, wait);
  const add = (item: Item) => {
    items.push(item);
    leave();
  };
  return Object.assign(add, { flush: () => leave.flush() });
}

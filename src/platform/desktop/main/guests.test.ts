/*
 * Opens a guest in a faked window whose session gives canned answers, asks whether it may load an
 * address, and checks that the question stays open for a minute until an answer settles it.
 */
import { expect, test, vi } from "vitest";

import { Guests, type GuestSurroundings } from "#platform/desktop/main/guests.ts";
import type { Window } from "#platform/desktop/main/window.ts";

test("a guest waits for a page that is too busy to say whether it may load", async () => {
  vi.useFakeTimers();
  const answers = {
    "Runtime.evaluate": { result: { objectId: "element" } },
    "DOM.describeNode": { node: { frameId: "frame" } },
  };
  const told = vi.fn();
  const window = {
    session: async () => ({ send: async (method: keyof typeof answers) => answers[method] }),
    send: told,
  } as unknown as Window;
  const guests = new Guests({} as GuestSurroundings);
  await guests.open(window, "guest-1");
  const asked = guests.ownerOf("frame")?.guestMayLoad?.("http://example.com/form");
  await vi.advanceTimersByTimeAsync(60_000);
  // The question's number is the last argument of the `willNavigate` message; answer() finds the
  // waiting promise by it.
  guests.answer(told.mock.calls[0]?.at(-1) as number, true);
  await expect(asked).resolves.toBe(true);
  vi.useRealTimers();
});

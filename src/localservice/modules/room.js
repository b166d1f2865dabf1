import { ask, onProperties } from "#localservice/modules/frame.js";

const LOOK_EVERY = 2000;

/** Calls `draw` with the room of the live in the properties, and with these, again and again while the page is there. */
export function followRoom(draw) {
  let given = {};
  let isLooking = false;
  const look = async () => {
    const { liveId } = given;
    if (!liveId || isLooking) return;
    isLooking = true;
    try {
      draw(await ask(`/lives/${liveId}/room`), given);
    } catch {
      // the last known state stays; the next look may bring a newer one
    } finally {
      isLooking = false;
    }
  };
  onProperties((properties) => {
    given = properties;
    void look();
  });
  setInterval(look, LOOK_EVERY);
  return look;
}

/** Who gives most: names and how many gifts, the most generous first. */
export function ranking(gifts) {
  const sums = new Map();
  for (const { nick, count } of gifts) sums.set(nick, (sums.get(nick) ?? 0) + count);
  return [...sums].toSorted(([, a], [, b]) => b - a);
}

import { ask, onProperties } from "#localservice/modules/frame.js";

const LOOK_EVERY = 2000;

/**
 * Calls `draw` with the room of the live in the properties, and with these, again and again while the page is
 * there; `change` hears of other properties at once.
 */
export function followRoom(draw, change = () => {}) {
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
    change(properties);
    void look();
  });
  setInterval(look, LOOK_EVERY);
  return look;
}

const pair = (value) => String(Math.floor(value)).padStart(2, "0");

/** "01:02:03" from the start of the live until its end, or until now. */
export function timeOnAir({ startTime, endTime }) {
  const seconds = startTime
    ? Math.max(0, Math.round(((endTime ?? Date.now()) - startTime) / 1000))
    : 0;
  return [seconds / 3600, (seconds / 60) % 60, seconds % 60].map(pair).join(":");
}

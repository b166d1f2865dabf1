type Place = readonly [x: number, y: number];

const GAP = 10;

/** Where a countdown and its title stand, by their widths. */
export function layOutTimer(
  position: "left" | "right" | "top" | "bottom",
  size: number,
  width: { title: number; time: number },
): { title: Place; time: Place } {
  const widest = Math.max(width.title, width.time);
  const centred = (own: number) => (widest - own) / 2;
  const below = size + GAP;
  switch (position) {
    case "right":
      return { time: [0, 0], title: [width.time + GAP, 0] };
    case "top":
      return { title: [centred(width.title), 0], time: [centred(width.time), below] };
    case "bottom":
      return { time: [centred(width.time), 0], title: [centred(width.title), below] };
    default:
      return { title: [0, 0], time: [width.title + GAP, 0] };
  }
}

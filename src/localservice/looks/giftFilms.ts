import type { DrawnFilm } from "#localservice/sites/madeMedia.ts";

/*
 * What plays over the host's picture when a viewer gives something. It stands upright like the picture, leaves
 * the middle free where the host's face is, and shows its best between the two, for flat places have room for
 * no more.
 */

const [WIDTH, HEIGHT] = [720, 1280];
/** Seconds in which all comes and goes. */
const [IN, OUT] = [0.9, 0.6];

const turn = (part: number) => 2 * Math.PI * part;
/** From 0 to 1 and a little further, as what comes to hang or stand. */
const arrive = (part: number) => {
  const left = 1 - Math.min(1, Math.max(0, part));
  return 1 - left ** 3 + 0.5 * left ** 2 * (1 - left);
};

/** Both ends of a film are empty. */
const film = (seconds: number, defs: string, draw: (time: number) => string): DrawnFilm => ({
  seconds,
  width: WIDTH,
  height: HEIGHT,
  draw(time) {
    const light = Math.min(1, time / 0.3, (seconds - time) / OUT);
    return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${WIDTH} ${HEIGHT}" fill="none" stroke-linecap="round" stroke-linejoin="round"><defs>${defs}</defs><g opacity="${light.toFixed(3)}">${draw(time)}</g></svg>`;
  },
});

const placed = (x: number, y: number, size: number, degrees: number, content: string) =>
  `<g transform="translate(${x.toFixed(1)} ${y.toFixed(1)}) rotate(${degrees.toFixed(1)}) scale(${size.toFixed(3)})">${content}</g>`;

/** Small lights that rise at both sides. */
function sparks(time: number, colour: string): string {
  const dots = Array.from({ length: 36 }, (_, i) => {
    const x = i % 2 ? WIDTH - ((i * 67) % 190) : (i * 67) % 190;
    const y = (((i * 331 - time * (40 + (i % 5) * 14)) % HEIGHT) + HEIGHT) % HEIGHT;
    const light = 0.45 + 0.4 * Math.sin(turn(time / 1.3 + i / 7));
    return `<circle cx="${x}" cy="${y.toFixed(1)}" r="${3 + (i % 4) * 1.4}" opacity="${light.toFixed(2)}"/>`;
  });
  return `<g fill="${colour}">${dots.join("")}</g>`;
}

// ---------------------------------------------------------------- lanterns like stars

const corners = Array.from({ length: 10 }, (_, i) => {
  const far = i % 2 ? 52 : 100;
  return [far * Math.sin(turn(i / 10)), -far * Math.cos(turn(i / 10))].map((part) =>
    part.toFixed(1),
  );
});
const ribs = corners.filter((_, i) => i % 2 === 0).map((corner) => `M0 0L${corner.join(" ")}`);
const lantern = `
  <path d="M0-170V-100" stroke="#c98d68" stroke-width="5"/>
  <path d="M${corners.map((corner) => corner.join(" ")).join("L")}z" fill="url(#paper)" stroke="#fff6e3" stroke-width="14"/>
  <path d="${ribs.join("")}" stroke="#f0c583" stroke-width="5" opacity=".8"/>
  <path d="M0 86v70M-12 90v55M12 90v55" stroke="#9ed2d8" stroke-width="7"/>`;

const lanterns = film(
  4.5,
  `<radialGradient id="glow"><stop offset="0" stop-color="#ffe9bd" stop-opacity=".85"/><stop offset=".45" stop-color="#ffdf9f" stop-opacity=".36"/><stop offset="1" stop-color="#ffdf9f" stop-opacity="0"/></radialGradient>
   <radialGradient id="paper" gradientUnits="userSpaceOnUse" cx="0" cy="0" r="100"><stop offset="0" stop-color="#fff8e2"/><stop offset="1" stop-color="#ffd88f"/></radialGradient>`,
  (time) =>
    sparks(time, "#fff3d6") +
    [
      { x: 620, y: 520, size: 0.8, after: 0 },
      { x: 104, y: 580, size: 0.85, after: 0.25 },
      { x: 560, y: 1030, size: 1.15, after: 0.5 },
      { x: 190, y: 1090, size: 0.8, after: 0.7 },
    ]
      .map(({ x, y, size, after }) => {
        const down = y - (1 - arrive((time - after) / IN)) * (y + 260);
        const sway = 9 * Math.sin(turn((time + 3 * after) / 2.4));
        const glow = 0.8 + 0.2 * Math.sin(turn(time / 1.7 + after));
        return (
          `<circle cx="${x}" cy="${down.toFixed(1)}" r="${140 * size}" fill="url(#glow)" opacity="${glow.toFixed(2)}"/>` +
          placed(x, down, size, sway, lantern)
        );
      })
      .join(""),
);

// ---------------------------------------------------------------- roses

const PETAL = "M0 0C-46-18-58-66-34-92C-14-110 14-110 34-92C58-66 46-18 0 0z";
const ring = (count: number, size: number, from: number, fill: string) =>
  Array.from({ length: count }, (_, i) =>
    placed(0, 0, size, from + (360 * i) / count, `<path d="${PETAL}" fill="${fill}"/>`),
  ).join("");
const rose = `
  <path d="M-36 56C-94 52-116 84-124 118C-82 126-44 108-36 56zM44 50C96 34 122 60 134 92C98 108 62 96 44 50z" fill="url(#leaf)"/>
  <path d="M-46 70C-76 82-98 98-116 114M54 60C84 66 108 76 126 90" stroke="#4f6048" stroke-width="4"/>
  ${ring(5, 1.08, 0, "url(#outer)")}${ring(5, 0.86, 36, "url(#middle)")}${ring(4, 0.62, 10, "url(#inner)")}${ring(3, 0.4, 50, "url(#middle)")}
  <path d="M-10-6C-4-18 14-14 12 0C10 12-12 14-16 0C-18-16 2-28 18-18" stroke="#b23d45" stroke-width="5"/>`;
const tones = (name: string, light: string, dark: string) =>
  `<radialGradient id="${name}" gradientUnits="userSpaceOnUse" cx="0" cy="0" r="104"><stop offset=".2" stop-color="${dark}"/><stop offset="1" stop-color="${light}"/></radialGradient>`;

const roses = film(
  4,
  `${tones("outer", "#f7a292", "#c64f55")}${tones("middle", "#f9b3a2", "#cf5a5c")}${tones("inner", "#ffd0c0", "#d9666a")}
   <linearGradient id="leaf" x1="0" y1="0" x2="1" y2="1"><stop offset="0" stop-color="#9db58d"/><stop offset="1" stop-color="#5d7355"/></linearGradient>`,
  (time) => {
    const petals = Array.from({ length: 18 }, (_, i) => {
      const side = i % 2 ? WIDTH - 30 - ((i * 53) % 150) : 30 + ((i * 53) % 150);
      const x = side + 26 * Math.sin(turn(time / 2.2 + i / 5));
      const y = ((i * 211 + time * (150 + (i % 4) * 30)) % (HEIGHT + 80)) - 40;
      return placed(
        x,
        y,
        0.36 + (i % 3) * 0.08,
        i * 47 + time * 90,
        `<path d="${PETAL}" fill="url(#outer)"/>`,
      );
    });
    const blooms = [
      { x: 112, y: 600, size: 0.85, after: 0 },
      { x: 604, y: 540, size: 0.8, after: 0.2 },
      { x: 556, y: 1100, size: 1.1, after: 0.4 },
      { x: 170, y: 1130, size: 0.9, after: 0.55 },
    ].map(({ x, y, size, after }) => {
      const open = arrive((time - after) / IN);
      const sway = -40 * (1 - open) + 5 * Math.sin(turn(time / 2.8 + after));
      return placed(x, y, size * Math.max(0.001, open), sway, rose);
    });
    return petals.join("") + blooms.join("");
  },
);

// ---------------------------------------------------------------- a cup of tea

const HEART = "M0 34C-42 6-46-26-24-34C-10-38 0-26 0-18C0-26 10-38 24-34C46-26 42 6 0 34z";
const cup = `
  <ellipse cx="0" cy="104" rx="118" ry="20" fill="url(#glaze)"/><ellipse cx="0" cy="98" rx="84" ry="12" fill="#5f9299" opacity=".55"/>
  <path d="M84-24C136-44 150 34 62 44" stroke="#7fb6bd" stroke-width="17"/>
  <path d="M-94-50H94C98 30 66 84 36 94H-36C-66 84-98 30-94-50z" fill="url(#glaze)"/>
  <path d="M-74-30C-74 20-58 56-40 74" stroke="#fff" stroke-width="9" opacity=".55"/>
  <ellipse cx="0" cy="-50" rx="94" ry="20" fill="#c9eaed"/><ellipse cx="0" cy="-48" rx="80" ry="14" fill="url(#tea)"/>`;

const tea = film(
  3.6,
  `<linearGradient id="glaze" x1="0" y1="0" x2="1" y2="0"><stop offset="0" stop-color="#8cc4cb"/><stop offset=".35" stop-color="#bfe6ea"/><stop offset="1" stop-color="#6ba3aa"/></linearGradient>
   <linearGradient id="tea" x1="0" y1="0" x2="1" y2="0"><stop offset="0" stop-color="#b5763b"/><stop offset="1" stop-color="#dca25f"/></linearGradient>
   <radialGradient id="warm" gradientUnits="userSpaceOnUse" cx="-8" cy="-14" r="56"><stop offset="0" stop-color="#ffb4a4"/><stop offset="1" stop-color="#e2605f"/></radialGradient>`,
  (time) => {
    const hearts = Array.from({ length: 9 }, (_, i) => {
      const age = (time - 0.5 - i * 0.28) / 1.9;
      if (age <= 0 || age >= 1) return "";
      const x = 100 + 44 * Math.sin(turn(age / 1.6 + i / 3.3)) * (0.4 + age);
      const light = Math.min(1, 6 * age, 3 * (1 - age));
      const heart = `<path d="${HEART}" fill="url(#warm)" opacity="${light.toFixed(2)}"/>`;
      return placed(
        x,
        530 - 340 * age,
        0.5 + 0.6 * age + (i % 3) * 0.12,
        14 * Math.sin(i * 2 + 3 * time),
        heart,
      );
    });
    const steam = [-34, 4, 40].map((x, i) => {
      const bend = 14 * Math.sin(turn(time / 1.5 + i / 3));
      return `<path d="M${x}-76C${x - bend}-106 ${x + bend}-128 ${x}-158" stroke="#fff" stroke-width="9" opacity="${(0.35 + 0.2 * Math.sin(turn(time / 1.1 + i / 3))).toFixed(2)}"/>`;
    });
    const x = 138 - (1 - arrive(time / IN)) * 330;
    return (
      sparks(time, "#e9f7f8") +
      hearts.join("") +
      placed(x, 620, 0.8, 3 * Math.sin(turn(time / 2.6)), cup + steam.join(""))
    );
  },
);

/** By level: the first is the highest. */
export const giftFilms: Readonly<Record<string, DrawnFilm>> = {
  "1.webm": lanterns,
  "2.webm": roses,
  "3.webm": tea,
};

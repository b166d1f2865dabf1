// Shapes of makeup on the flat face: a square of 512 on which the eyes, the lips and all other parts of every
// face lie at the same places. White: the packages say the colours.

const LIPS =
  "M196 356L203 364L214 369L228 374L242 377L256 377L270 377L284 374L298 369L309 364L316 356L311 347L300 341L287 337L270 333L256 334L242 333L225 337L212 341L201 347z";
/**
 * Two closed outlines that mirror each other about the middle at x = 256: 118 on one side answers
 * 394 on the other, together 512.
 */
const BROWS =
  "M118 153L142 139L168 131L196 131L226 134L229 155L198 144L173 145L152 150L132 161zM394 153L370 139L344 131L316 131L286 134L283 155L314 144L339 145L360 150L380 161z";
/**
 * The lower edge of each outline runs along the upper eyelid, and its first seven points are those
 * of LASH_LINES. Move both together, or shadow and lashes come apart.
 */
const LIDS =
  "M143 192L148 189L154 186L163 183L176 182L187 182L199 185L209 191L215 198L212 172L193 165L176 164L160 165L145 171zM369 192L364 189L358 186L349 183L336 182L325 182L313 185L303 191L297 198L300 172L319 165L336 164L352 165L367 171z";
/**
 * Left open, without a closing "z", because it is drawn as a stroke and not filled.
 */
const LASH_LINES =
  "M143 192L148 189L154 186L163 183L176 182L187 182L199 185M369 192L364 189L358 186L349 183L336 182L325 182L313 185";
/**
 * Each hair starts at a point on or near the lash line and curves away by relative steps: from
 * 143,192 it ends 14 to the left and 17 up.
 */
const LASHES =
  "M143 192q-6 -10 -14 -17M146 191q-5 -10 -13 -16M148 189q-5 -9 -12 -16M151 188q-4 -9 -10 -15M154 186q-4 -9 -9 -15M159 185q-3 -8 -7 -14M163 183q-2 -8 -5 -13M170 183q-1 -8 -3 -13M176 182q0 -7 -1 -12M182 182q0 -7 1 -12M187 182q1 -7 2 -11M193 184q1 -6 3 -10M369 192q6 -10 14 -17M367 191q5 -10 13 -16M364 189q5 -9 12 -16M361 188q4 -9 10 -15M358 186q4 -9 9 -15M354 185q3 -8 7 -14M349 183q2 -8 5 -13M343 183q1 -8 3 -13M336 182q0 -7 1 -12M331 182q0 -7 -1 -12M325 182q-1 -7 -2 -11M319 184q-1 -6 -3 -10";

/**
 * The filter's area reaches half the content's size beyond it on each side, so that the blur has
 * room to fade out. The stroke width is 0 for filled shapes; line sets its own.
 */
const drawn = (content: string, softness: number) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="512" height="512"><filter id="soft" x="-50%" y="-50%" width="200%" height="200%"><feGaussianBlur stdDeviation="${softness}"/></filter><g filter="url(#soft)" fill="#fff" stroke="#fff" stroke-width="0" stroke-linecap="round" stroke-linejoin="round">${content}</g></svg>`;
const line = (path: string, width: number) =>
  `<path d="${path}" fill="none" stroke-width="${width}"/>`;

/**
 * The keys are more than names: packages use them for picture files, and the type below is taken
 * from them.
 */
export const makeupShapes = {
  lips: drawn(`<path d="${LIPS}"/>`, 2),
  brows: drawn(`<path d="${BROWS}"/>`, 5),
  shadow: drawn(`<path d="${LIDS}"/>`, 6),
  lashes: drawn(line(LASH_LINES, 3.5) + line(LASHES, 1.6), 0.7),
  blush: drawn(
    '<ellipse cx="134" cy="253" rx="44" ry="26" transform="rotate(-28 134 253)"/><ellipse cx="378" cy="253" rx="44" ry="26" transform="rotate(28 378 253)"/>',
    17,
  ),
  light: drawn(
    line("M256 180V255", 8) +
      line("M127 234L112 223L89 204", 16) +
      line("M385 234L400 223L423 204", 16) +
      '<ellipse cx="256" cy="478" rx="16" ry="9"/>',
    9,
  ),
} as const;
/**
 * A key added above must also get its facts for the engine and its mark for the card, since both
 * records are typed by this.
 */
export type MakeupShape = keyof typeof makeupShapes;

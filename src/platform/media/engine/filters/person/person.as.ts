// What is done to the pixels of a person, compiled from AssemblyScript to WebAssembly by the build. It works
// in the blitter's memory and reserves nothing there: whoever calls brings the room. A plane is a pointer and
// a stride; strides are multiples of 16 bytes. Planes of 16-bit numbers have their stride in numbers, not in
// bytes.

// ---------------------------------------------------------------- pieces for the networks

// @ts-ignore: decorator
@inline
function at(plane: usize, stride: i32, w: i32, h: i32, x: f32, y: f32): f32 {
  x = min(max(x, 0), <f32>(w - 2));
  y = min(max(y, 0), <f32>(h - 2));
  const ix = <i32>x;
  const iy = <i32>y;
  const fx = x - <f32>ix;
  const fy = y - <f32>iy;
  const p = plane + iy * stride + ix;
  const top = <f32>load<u8>(p) * (1 - fx) + <f32>load<u8>(p, 1) * fx;
  const low = <f32>load<u8>(p + stride) * (1 - fx) + <f32>load<u8>(p + stride, 1) * fx;
  return top + (low - top) * fy;
}

/**
 * A turned rectangle of an I420 picture as RGB numbers, for a network: n by m of them, `low` for black
 * and 1 for white. The pixel (i, j) lies at x0 + i * xi + j * xj, y0 + i * yi + j * yj.
 */
export function cut(
  py: usize,
  ys: i32,
  pu: usize,
  pv: usize,
  us: i32,
  w: i32,
  h: i32,
  dst: usize,
  n: i32,
  m: i32,
  x0: f32,
  y0: f32,
  xi: f32,
  yi: f32,
  xj: f32,
  yj: f32,
  low: f32,
): void {
  const gain: f32 = (1 - low) / 219;
  for (let j = 0; j < m; j++)
    for (let i = 0; i < n; i++) {
      const x = x0 + <f32>i * xi + <f32>j * xj;
      const y = y0 + <f32>i * yi + <f32>j * yj;
      let r: f32 = 0;
      let g: f32 = 0;
      let b: f32 = 0;
      if (x > -1 && y > -1 && x < <f32>w && y < <f32>h) {
        const l = at(py, ys, w, h, x, y) - 16;
        const at2 = (<i32>y >> 1) * us + (<i32>x >> 1);
        const u = <f32>load<u8>(pu + at2) - 128;
        const v = <f32>load<u8>(pv + at2) - 128;
        r = min(max(l + 1.5397 * v, 0), 219);
        g = min(max(l - 0.1831 * u - 0.4577 * v, 0), 219);
        b = min(max(l + 1.8142 * u, 0), 219);
      }
      store<f32>(dst, r * gain + low);
      store<f32>(dst, g * gain + low, 4);
      store<f32>(dst, b * gain + low, 8);
      dst += 12;
    }
}

// ---------------------------------------------------------------- smoothing that keeps edges

/**
 * For each pixel the line a * luma + b that best gives the plane itself back around it (a guided filter), a in
 * Q15 and b in Q7. Where the plane changes little, a is near 0 and b near the mean: what is flat becomes
 * smooth and edges stay.
 */
export function guide(
  plane: usize,
  stride: i32,
  w: i32,
  h: i32,
  r: i32,
  eps: f32,
  a: usize,
  b: usize,
  room: usize,
): void {
  // sums of the window's rows, a column each: the pixels, and their squares
  const row = (w + 15) & ~15;
  const sums = room;
  const squares = sums + 4 * row;
  memory.fill(room, 0, 8 * row);
  for (let y = 0; y < min(r, h); y++) addRow(plane + y * stride, w, sums, squares, 1);
  for (let y = 0; y < h; y++) {
    if (y + r < h) addRow(plane + (y + r) * stride, w, sums, squares, 1);
    if (y - r - 1 >= 0) addRow(plane + (y - r - 1) * stride, w, sums, squares, -1);
    const rows = min(h - 1, y + r) - max(0, y - r) + 1;
    let s1 = 0;
    let s2 = 0;
    for (let x = 0; x < min(r, w); x++) {
      s1 += load<i32>(sums + 4 * x);
      s2 += load<i32>(squares + 4 * x);
    }
    let pa = a + 2 * y * stride;
    let pb = b + 2 * y * stride;
    for (let x = 0; x < w; x++) {
      const into = x + r;
      const out = x - r - 1;
      if (into < w) {
        s1 += load<i32>(sums + 4 * into);
        s2 += load<i32>(squares + 4 * into);
      }
      if (out >= 0) {
        s1 -= load<i32>(sums + 4 * out);
        s2 -= load<i32>(squares + 4 * out);
      }
      const n: f32 = 1 / <f32>(rows * (min(w - 1, into) - max(0, out + 1) + 1));
      const mean = <f32>s1 * n;
      const variance = <f32>s2 * n - mean * mean;
      const k = variance / (variance + eps);
      store<i16>(pa, <i16>(k * 32767));
      store<i16>(pb, <i16>(mean * (1 - k) * 128));
      pa += 2;
      pb += 2;
    }
  }
}

// @ts-ignore: decorator
@inline
function addTo(p: usize, a: v128): void {
  v128.store(p, i32x4.add(v128.load(p), a));
}

function addRow(plane: usize, w: i32, sums: usize, squares: usize, sign: i32): void {
  const k = i16x8.splat(<i16>sign);
  for (let x = 0; x < w; x += 8) {
    const p = i16x8.extend_low_i8x16_u(v128.load64_zero(plane + x));
    const q = i16x8.mul(p, k);
    addTo(sums + 4 * x, i32x4.extend_low_i16x8_s(q));
    addTo(sums + 4 * x + 16, i32x4.extend_high_i16x8_s(q));
    addTo(squares + 4 * x, i32x4.extmul_low_i16x8_s(p, q));
    addTo(squares + 4 * x + 16, i32x4.extmul_high_i16x8_s(p, q));
  }
}

/** The mean of 16-bit numbers and their neighbours, weighted 1 2 1 in both directions, in place. */
export function soften(plane: usize, stride: i32, w: i32, h: i32, room: usize): void {
  const bias = i16x8.splat(-32768);
  const before = room + 16;
  const mid = before + 2 * stride + 32;
  memory.copy(before, plane, 2 * w);
  for (let y = 0; y < h; y++) {
    const p = plane + 2 * y * stride;
    const below = y + 1 < h ? p + 2 * stride : p;
    for (let x = 0; x < 2 * w; x += 16) {
      const own = v128.xor(v128.load(p + x), bias);
      const around = i16x8.avgr_u(v128.xor(v128.load(before + x), bias), v128.xor(v128.load(below + x), bias));
      v128.store(before + x, v128.xor(own, bias));
      v128.store(mid + x, i16x8.avgr_u(own, around));
    }
    store<u16>(mid - 2, load<u16>(mid));
    store<u16>(mid + 2 * w, load<u16>(mid + 2 * w - 2));
    for (let x = 0; x < 2 * w; x += 16) {
      const around = i16x8.avgr_u(v128.load(mid + x - 2), v128.load(mid + x + 2));
      v128.store(p + x, v128.xor(i16x8.avgr_u(v128.load(mid + x), around), bias));
    }
  }
}

/** One row between two rows of 16-bit numbers: three parts of `p`, one of `q`. Numbers are left biased. */
function between(p: usize, q: usize, w: i32, mid: usize): void {
  const bias = i16x8.splat(-32768);
  for (let x = 0; x < 2 * w; x += 16) {
    const a = v128.xor(v128.load(p + x), bias);
    const b = v128.xor(v128.load(q + x), bias);
    v128.store(mid + x, i16x8.avgr_u(a, i16x8.avgr_u(a, b)));
  }
  store<u16>(mid - 2, load<u16>(mid));
  store<u16>(mid + 2 * w, load<u16>(mid + 2 * w - 2));
}

/** 16-bit numbers at twice the size; w and h are the source's. */
export function double(src: usize, ss: i32, w: i32, h: i32, dst: usize, ds: i32, room: usize): void {
  const bias = i16x8.splat(-32768);
  const mid = room + 16;
  for (let y = 0; y < 2 * h; y++) {
    const own = y >> 1;
    const other = min(max(y & 1 ? own + 1 : own - 1, 0), h - 1);
    between(src + 2 * own * ss, src + 2 * other * ss, w, mid);
    const d = dst + 2 * y * ds;
    for (let x = 0; x < 2 * w; x += 16) {
      const m = v128.load(mid + x);
      const l = v128.xor(i16x8.avgr_u(m, i16x8.avgr_u(m, v128.load(mid + x - 2))), bias);
      const r = v128.xor(i16x8.avgr_u(m, i16x8.avgr_u(m, v128.load(mid + x + 2))), bias);
      v128.store(d + 2 * x, i16x8.shuffle(l, r, 0, 8, 1, 9, 2, 10, 3, 11));
      v128.store(d + 2 * x + 16, i16x8.shuffle(l, r, 4, 12, 5, 13, 6, 14, 7, 15));
    }
  }
}

/**
 * How much each pixel looks like skin: 255 within `core` of the colour (u, v), less by `steep` with each step
 * further away, and nothing where the luma is below `dark`: hair often has the colour of skin. What `dst`
 * holds stays where it is more.
 */
export function skin(
  py: usize,
  pu: usize,
  pv: usize,
  stride: i32,
  w: i32,
  h: i32,
  u: i32,
  v: i32,
  core: i32,
  steep: i32,
  dark: i32,
  dst: usize,
): void {
  const u0 = i8x16.splat(<i8>u);
  const v0 = i8x16.splat(<i8>v);
  const c = i8x16.splat(<i8>core);
  const least = i8x16.splat(<i8>dark);
  const full = i8x16.splat(-1);
  const less = i16x8.splat(<i16>steep);
  const more = i16x8.splat(9);
  for (let y = 0; y < h; y++)
    for (let x = 0; x < w; x += 16) {
      const p = y * stride + x;
      const a = v128.load(pu + p);
      const b = v128.load(pv + p);
      const du = v128.or(i8x16.sub_sat_u(a, u0), i8x16.sub_sat_u(u0, a));
      const dv = v128.or(i8x16.sub_sat_u(b, v0), i8x16.sub_sat_u(v0, b));
      const far = i8x16.sub_sat_u(i8x16.add_sat_u(du, dv), c);
      const light = i8x16.sub_sat_u(v128.load(py + p), least);
      const seen = i8x16.sub_sat_u(full, times(far, less));
      v128.store(dst + p, i8x16.max_u(v128.load(dst + p), i8x16.min_u(seen, times(light, more))));
    }
}

// @ts-ignore: decorator
@inline
function times(a: v128, factor: v128): v128 {
  return i8x16.narrow_i16x8_u(
    i16x8.mul(i16x8.extend_low_i8x16_u(a), factor),
    i16x8.mul(i16x8.extend_high_i8x16_u(a), factor),
  );
}

/** Bytes at twice the size, smoothed once on the way; w and h are the source's. */
export function widen(src: usize, ss: i32, w: i32, h: i32, dst: usize, ds: i32, room: usize): void {
  const mid = room + 16;
  for (let y = 0; y < 2 * h; y++) {
    const own = src + (y >> 1) * ss;
    const above = y >> 1 > 0 ? own - ss : own;
    const below = (y >> 1) + 1 < h ? own + ss : own;
    const near = y & 1 ? below : above;
    const far = y & 1 ? above : below;
    for (let x = 0; x < w; x += 16) {
      const p = v128.load(own + x);
      const q = i8x16.avgr_u(v128.load(near + x), i8x16.avgr_u(p, v128.load(far + x)));
      v128.store(mid + x, i8x16.avgr_u(p, q));
    }
    store<u8>(mid - 1, load<u8>(mid));
    store<u8>(mid + w, load<u8>(mid + w - 1));
    const d = dst + y * ds;
    for (let x = 0; x < w; x += 16) {
      const m = v128.load(mid + x);
      const a = v128.load(mid + x - 1);
      const b = v128.load(mid + x + 1);
      const l = i8x16.avgr_u(m, i8x16.avgr_u(a, i8x16.avgr_u(m, b)));
      const r = i8x16.avgr_u(m, i8x16.avgr_u(b, i8x16.avgr_u(m, a)));
      v128.store(d + 2 * x, i8x16.shuffle(l, r, 0, 16, 1, 17, 2, 18, 3, 19, 4, 20, 5, 21, 6, 22, 7, 23));
      v128.store(d + 2 * x + 16, i8x16.shuffle(l, r, 8, 24, 9, 25, 10, 26, 11, 27, 12, 28, 13, 29, 14, 30, 15, 31));
    }
  }
}

/** The plane times another one, and that against what a third keeps out: all from 0 to 255. */
export function limit(plane: usize, by: usize, not: usize, n: i32): void {
  for (let i = 0; i < n; i += 16) {
    let p = v128.load(plane + i);
    if (by) p = product(p, v128.load(by + i));
    if (not) p = product(p, v128.not(v128.load(not + i)));
    v128.store(plane + i, p);
  }
}

// @ts-ignore: decorator
@inline
function product(a: v128, b: v128): v128 {
  const one = i16x8.splat(255);
  const low = i16x8.shr_u(i16x8.add(i16x8.extmul_low_i8x16_u(a, b), one), 8);
  const high = i16x8.shr_u(i16x8.add(i16x8.extmul_high_i8x16_u(a, b), one), 8);
  return i8x16.narrow_i16x8_u(low, high);
}

/**
 * What is to be added to the luma, in Q7 at half size: towards a * luma + b by `smoothness`, then lighter
 * by `light` in the middle tones, each as far as its mask reaches. Strengths in Q15.
 */
export function plan(
  luma: usize,
  smoothMask: usize,
  lightMask: usize,
  stride: i32,
  a: usize,
  b: usize,
  w: i32,
  h: i32,
  smoothness: i32,
  light: i32,
  dst: usize,
): void {
  const s = i16x8.splat(<i16>smoothness);
  const k = i16x8.splat(<i16>light);
  const black = i16x8.splat(16 << 7);
  const white = i16x8.splat(219 << 7);
  const zero = i16x8.splat(0);
  for (let y = 0; y < h; y++)
    for (let x = 0; x < w; x += 8) {
      const p = y * stride + x;
      const l = i16x8.shl(i16x8.extend_low_i8x16_u(v128.load64_zero(luma + p)), 7);
      const q = i16x8.add_sat_s(i16x8.q15mulr_sat_s(v128.load(a + 2 * p), l), v128.load(b + 2 * p));
      const d = masked(i16x8.q15mulr_sat_s(i16x8.sub(q, l), s), smoothMask, p);
      const t = i16x8.min_s(i16x8.max_s(i16x8.sub(q, black), zero), white);
      const e = i16x8.q15mulr_sat_s(i16x8.q15mulr_sat_s(t, i16x8.sub(white, t)), k);
      v128.store(dst + 2 * p, i16x8.add(d, masked(e, lightMask, p)));
    }
}

// @ts-ignore: decorator
@inline
function masked(value: v128, mask: usize, p: i32): v128 {
  if (!mask) return value;
  return i16x8.q15mulr_sat_s(
    value,
    i16x8.shl(i16x8.extend_low_i8x16_u(v128.load64_zero(mask + p)), 7),
  );
}

/** Adds a plane of Q7 numbers at half size to the luma; w and h are the half size. */
export function add(delta: usize, ds: i32, w: i32, h: i32, luma: usize, ls: i32, room: usize): void {
  const bias = i16x8.splat(-32768);
  const half = i16x8.splat(64);
  const mid = room + 16;
  for (let y = 0; y < 2 * h; y++) {
    const own = y >> 1;
    const other = min(max(y & 1 ? own + 1 : own - 1, 0), h - 1);
    between(delta + 2 * own * ds, delta + 2 * other * ds, w, mid);
    const d = luma + y * ls;
    for (let x = 0; x < w; x += 8) {
      const m = v128.load(mid + 2 * x);
      const l = v128.xor(i16x8.avgr_u(m, i16x8.avgr_u(m, v128.load(mid + 2 * x - 2))), bias);
      const r = v128.xor(i16x8.avgr_u(m, i16x8.avgr_u(m, v128.load(mid + 2 * x + 2))), bias);
      const p = v128.load(d + 2 * x);
      const low = i16x8.add(i16x8.extend_low_i8x16_u(p), i16x8.shr_s(i16x8.add(i16x8.shuffle(l, r, 0, 8, 1, 9, 2, 10, 3, 11), half), 7));
      const high = i16x8.add(i16x8.extend_high_i8x16_u(p), i16x8.shr_s(i16x8.add(i16x8.shuffle(l, r, 4, 12, 5, 13, 6, 14, 7, 15), half), 7));
      v128.store(d + 2 * x, i8x16.narrow_i16x8_u(low, high));
    }
  }
}

/** Moves a colour plane towards a level by `amount` of 255, as far as the mask reaches. */
export function tint(plane: usize, mask: usize, n: i32, level: i32, amount: i32): void {
  const to = i16x8.splat(<i16>(level << 7));
  const k = i16x8.splat(<i16>(amount << 7));
  const half = i16x8.splat(64);
  for (let i = 0; i < n; i += 8) {
    const p = i16x8.shl(i16x8.extend_low_i8x16_u(v128.load64_zero(plane + i)), 7);
    let d = i16x8.q15mulr_sat_s(i16x8.sub(to, p), k);
    if (mask) d = i16x8.q15mulr_sat_s(d, i16x8.shl(i16x8.extend_low_i8x16_u(v128.load64_zero(mask + i)), 7));
    const q = i16x8.shr_u(i16x8.add(i16x8.add(p, d), half), 7);
    v128.store64_lane(plane + i, i8x16.narrow_i16x8_u(q, q), 0);
  }
}

// ---------------------------------------------------------------- sharpening

/** Away from the mean of the neighbours by amount/64, but never far: no bright lines along edges. */
export function sharpen(plane: usize, stride: i32, w: i32, h: i32, amount: i32, most: i32, room: usize): void {
  const k = i16x8.splat(<i16>amount);
  const top = i16x8.splat(<i16>most);
  const low = i16x8.splat(<i16>-most);
  const half = i16x8.splat(32);
  const before = room;
  memory.copy(before, plane, stride);
  for (let y = 0; y + 1 < h; y++) {
    const p = plane + y * stride;
    const below = p + stride;
    let last = v128.load(p);
    last = i8x16.splat(load<i8>(p));
    for (let x = 0; x < w; x += 16) {
      const own = v128.load(p + x);
      const left = i8x16.shuffle(last, own, 15, 16, 17, 18, 19, 20, 21, 22, 23, 24, 25, 26, 27, 28, 29, 30);
      const soft = i8x16.avgr_u(
        i8x16.avgr_u(left, v128.load(p + x + 1)),
        i8x16.avgr_u(v128.load(before + x), v128.load(below + x)),
      );
      v128.store(before + x, own);
      last = own;
      const a = i16x8.extend_low_i8x16_u(own);
      const b = i16x8.extend_high_i8x16_u(own);
      const da = i16x8.shr_s(i16x8.add(i16x8.mul(i16x8.sub(a, i16x8.extend_low_i8x16_u(soft)), k), half), 6);
      const db = i16x8.shr_s(i16x8.add(i16x8.mul(i16x8.sub(b, i16x8.extend_high_i8x16_u(soft)), k), half), 6);
      v128.store(
        p + x,
        i8x16.narrow_i16x8_u(
          i16x8.add(a, i16x8.max_s(i16x8.min_s(da, top), low)),
          i16x8.add(b, i16x8.max_s(i16x8.min_s(db, top), low)),
        ),
      );
    }
  }
}

// ---------------------------------------------------------------- warps

/**
 * A net of `cols` by `rows` knots, `cell` pixels apart, its first one at (x0, y0), says from where in the
 * picture each of its pixels is taken: two numbers a knot. First it is at rest.
 */
export function rest(net: usize, cols: i32, rows: i32, cell: f32, x0: f32, y0: f32): void {
  for (let j = 0; j < rows; j++)
    for (let i = 0; i < cols; i++) {
      store<f32>(net, x0 + <f32>i * cell);
      store<f32>(net, y0 + <f32>j * cell, 4);
      net += 8;
    }
}

/**
 * Pulls the net around (cx, cy): by (dx, dy) in the middle, and by the matrix (xx, xy, yx, yy) times the
 * way from there, both fading out to nothing at the edge of an ellipse with the half axes ra along
 * (ux, uy) and rb across it.
 */
export function pull(
  net: usize,
  cols: i32,
  rows: i32,
  cell: f32,
  x0: f32,
  y0: f32,
  cx: f32,
  cy: f32,
  ra: f32,
  rb: f32,
  ux: f32,
  uy: f32,
  dx: f32,
  dy: f32,
  xx: f32,
  xy: f32,
  yx: f32,
  yy: f32,
): void {
  const reach = max(ra, rb);
  const i0 = max(0, <i32>Mathf.ceil((cx - reach - x0) / cell));
  const i1 = min(cols - 1, <i32>Mathf.floor((cx + reach - x0) / cell));
  const j0 = max(0, <i32>Mathf.ceil((cy - reach - y0) / cell));
  const j1 = min(rows - 1, <i32>Mathf.floor((cy + reach - y0) / cell));
  const ia: f32 = 1 / ra;
  const ib: f32 = 1 / rb;
  for (let j = j0; j <= j1; j++)
    for (let i = i0; i <= i1; i++) {
      const px = x0 + <f32>i * cell - cx;
      const py = y0 + <f32>j * cell - cy;
      const a = (px * ux + py * uy) * ia;
      const b = (py * ux - px * uy) * ib;
      const d: f32 = 1 - a * a - b * b;
      if (d <= 0) continue;
      const k = d * d;
      const p = net + 8 * (j * cols + i);
      store<f32>(p, load<f32>(p) - k * (dx + xx * px + xy * py));
      store<f32>(p, load<f32>(p, 4) - k * (dy + yx * px + yy * py), 4);
    }
}

/** Draws what the net moves anew, and leaves the rest of `dst` as it is; `size` 1 for a full plane, 0.5 for one at half size. */
export function warp(
  src: usize,
  ss: i32,
  w: i32,
  h: i32,
  dst: usize,
  ds: i32,
  net: usize,
  cols: i32,
  rows: i32,
  cell: i32,
  x0: i32,
  y0: i32,
  size: f32,
): void {
  const right = <f32>(w - 2) + 0.99;
  const bottom = <f32>(h - 2) + 0.99;
  // knots count from pixel corners of the full picture; a colour pixel's centre lies between two of them
  const off: f32 = size == 1 ? 0 : -0.25;
  const one: f32 = 65536;
  const step: f32 = 1 / <f32>cell;
  for (let j = 0; j + 1 < rows; j++)
    for (let i = 0; i + 1 < cols; i++) {
      const p = net + 8 * (j * cols + i);
      const q = p + 8 * cols;
      const left = x0 + i * cell;
      const top = y0 + j * cell;
      const ax = min(max(load<f32>(p) * size + off, 0), right);
      const ay = min(max(load<f32>(p, 4) * size + off, 0), bottom);
      const bx = min(max(load<f32>(p, 8) * size + off, 0), right);
      const by = min(max(load<f32>(p, 12) * size + off, 0), bottom);
      const cx = min(max(load<f32>(q) * size + off, 0), right);
      const cy = min(max(load<f32>(q, 4) * size + off, 0), bottom);
      const dx = min(max(load<f32>(q, 8) * size + off, 0), right);
      const dy = min(max(load<f32>(q, 12) * size + off, 0), bottom);
      const still =
        Mathf.abs(ax - <f32>left - off) + Mathf.abs(ay - <f32>top - off) +
        Mathf.abs(dx - <f32>(left + cell) - off) + Mathf.abs(dy - <f32>(top + cell) - off) +
        Mathf.abs(bx - <f32>(left + cell) - off) + Mathf.abs(cy - <f32>(top + cell) - off);
      const last = min(top + cell, h);
      const end = min(left + cell, w);
      if (still < 0.06) continue;
      for (let y = top; y < last; y++) {
        const k = <f32>(y - top) * step;
        const lx = ax + (cx - ax) * k;
        const ly = ay + (cy - ay) * k;
        let sx = <i32>(lx * one);
        let sy = <i32>(ly * one);
        const ex = <i32>((bx + (dx - bx) * k - lx) * step * one);
        const ey = <i32>((by + (dy - by) * k - ly) * step * one);
        const d = dst + y * ds;
        // beyond the right edge only the stride's spare bytes are written
        for (let x = left; x < end; x += 8) {
          const wx = i32x4.add(i32x4.splat(sx), i32x4.mul(i32x4.splat(ex), i32x4(0, 1, 2, 3)));
          const wy = i32x4.add(i32x4.splat(sy), i32x4.mul(i32x4.splat(ey), i32x4(0, 1, 2, 3)));
          let p = src + (sy >> 16) * ss + (sx >> 16);
          let m = v128.load16_lane(p, i16x8.splat(0), 0);
          let n = v128.load16_lane(p + ss, i16x8.splat(0), 0);
          sx += ex; sy += ey; p = src + (sy >> 16) * ss + (sx >> 16);
          m = v128.load16_lane(p, m, 1); n = v128.load16_lane(p + ss, n, 1);
          sx += ex; sy += ey; p = src + (sy >> 16) * ss + (sx >> 16);
          m = v128.load16_lane(p, m, 2); n = v128.load16_lane(p + ss, n, 2);
          sx += ex; sy += ey; p = src + (sy >> 16) * ss + (sx >> 16);
          m = v128.load16_lane(p, m, 3); n = v128.load16_lane(p + ss, n, 3);
          sx += ex; sy += ey; p = src + (sy >> 16) * ss + (sx >> 16);
          m = v128.load16_lane(p, m, 4); n = v128.load16_lane(p + ss, n, 4);
          sx += ex; sy += ey; p = src + (sy >> 16) * ss + (sx >> 16);
          m = v128.load16_lane(p, m, 5); n = v128.load16_lane(p + ss, n, 5);
          sx += ex; sy += ey; p = src + (sy >> 16) * ss + (sx >> 16);
          m = v128.load16_lane(p, m, 6); n = v128.load16_lane(p + ss, n, 6);
          sx += ex; sy += ey; p = src + (sy >> 16) * ss + (sx >> 16);
          m = v128.load16_lane(p, m, 7); n = v128.load16_lane(p + ss, n, 7);
          sx += ex; sy += ey;
          const a = mix4(i16x8.extend_low_i8x16_u(m), i16x8.extend_low_i8x16_u(n), wx, wy);
          const b = mix4(
            i16x8.extend_high_i8x16_u(m),
            i16x8.extend_high_i8x16_u(n),
            i32x4.add(wx, i32x4.splat(4 * ex)),
            i32x4.add(wy, i32x4.splat(4 * ey)),
          );
          const both = i16x8.narrow_i32x4_s(a, b);
          v128.store64_lane(d + x, i8x16.narrow_i16x8_u(both, both), 0);
        }
      }
    }
}

/** Four pixels, each from two neighbours in each of two rows; the places in 16.16. */
// @ts-ignore: decorator
@inline
function mix4(top: v128, low: v128, x: v128, y: v128): v128 {
  const all = i32x4.splat(128);
  const fx = v128.and(i32x4.shr_u(x, 9), i32x4.splat(127));
  const fy = v128.and(i32x4.shr_u(y, 9), i32x4.splat(127));
  const kx = v128.or(i32x4.sub(all, fx), i32x4.shl(fx, 16));
  const ky = v128.or(i32x4.sub(all, fy), i32x4.shl(fy, 16));
  const pairs = v128.or(i32x4.dot_i16x8_s(top, kx), i32x4.shl(i32x4.dot_i16x8_s(low, kx), 16));
  return i32x4.shr_u(i32x4.add(i32x4.dot_i16x8_s(pairs, ky), i32x4.splat(8192)), 14);
}

/** Each row between two rows of the source: `rows` holds where from, in 16.16. */
export function stretch(src: usize, ss: i32, w: i32, sh: i32, dst: usize, ds: i32, h: i32, rows: usize): void {
  for (let y = 0; y < h; y++) {
    const v = load<i32>(rows + 4 * y);
    const at = min(max(v >> 16, 0), sh - 1);
    const p = src + at * ss;
    const q = at + 1 < sh ? p + ss : p;
    const k = (v >> 9) & 127;
    const a = i16x8.splat(<i16>(128 - k));
    const b = i16x8.splat(<i16>k);
    const half = i16x8.splat(64);
    const d = dst + y * ds;
    for (let x = 0; x < w; x += 16) {
      const m = v128.load(p + x);
      const n = v128.load(q + x);
      const low = i16x8.add(i16x8.mul(i16x8.extend_low_i8x16_u(m), a), i16x8.mul(i16x8.extend_low_i8x16_u(n), b));
      const high = i16x8.add(i16x8.mul(i16x8.extend_high_i8x16_u(m), a), i16x8.mul(i16x8.extend_high_i8x16_u(n), b));
      v128.store(d + x, i8x16.narrow_i16x8_u(i16x8.shr_u(i16x8.add(low, half), 7), i16x8.shr_u(i16x8.add(high, half), 7)));
    }
  }
}

// ---------------------------------------------------------------- pictures laid on the face

/**
 * Triangles of a picture (alpha, y, u, v a pixel) drawn over one plane. `points`: x, y a point, in full
 * pixels; `places`: where each lies in the picture, in its pixels; `list`: three 16-bit numbers a triangle.
 * way 0: the luma is multiplied by y / 128, so pores, folds and shine stay. 1: luma replaced. 2 and 3: u
 * and v replaced. 4: the alpha itself, the larger one, into a mask. 5: only what is darker than `level`
 * becomes lighter. 6: away from `level`: what is bright becomes brighter. `mask`: a plane like this one that
 * says how much of all that each pixel takes, or 0.
 */
export function lay(
  points: usize,
  places: usize,
  list: usize,
  count: i32,
  texture: usize,
  side: i32,
  dst: usize,
  ds: i32,
  w: i32,
  h: i32,
  size: f32,
  strength: i32,
  way: i32,
  level: i32,
  mask: usize,
): void {
  for (let t = 0; t < count; t++) {
    let a = <i32>load<u16>(list + 6 * t);
    let b = <i32>load<u16>(list + 6 * t, 2);
    let c = <i32>load<u16>(list + 6 * t, 4);
    let ax = load<f32>(points + 8 * a) * size;
    let ay = load<f32>(points + 8 * a, 4) * size;
    let bx = load<f32>(points + 8 * b) * size;
    let by = load<f32>(points + 8 * b, 4) * size;
    let cx = load<f32>(points + 8 * c) * size;
    let cy = load<f32>(points + 8 * c, 4) * size;
    const area = (bx - ax) * (cy - ay) - (cx - ax) * (by - ay);
    if (area <= 0) continue; // turned away
    const ua = load<f32>(places + 8 * a);
    const va = load<f32>(places + 8 * a, 4);
    const ub = load<f32>(places + 8 * b) - ua;
    const vb = load<f32>(places + 8 * b, 4) - va;
    const uc = load<f32>(places + 8 * c) - ua;
    const vc = load<f32>(places + 8 * c, 4) - va;
    const i: f32 = 1 / area;
    const ux = (ub * (cy - ay) - uc * (by - ay)) * i;
    const uy = (uc * (bx - ax) - ub * (cx - ax)) * i;
    const vx = (vb * (cy - ay) - vc * (by - ay)) * i;
    const vy = (vc * (bx - ax) - vb * (cx - ax)) * i;
    const first = max(0, <i32>Mathf.ceil(min(ay, min(by, cy)) - 0.5));
    const last = min(h - 1, <i32>Mathf.ceil(max(ay, max(by, cy)) - 0.5) - 1);
    for (let y = first; y <= last; y++) {
      const m = <f32>y + 0.5;
      let l: f32 = 1e9;
      let r: f32 = -1e9;
      // the same edge gives the same number for both its triangles: no gap and nothing drawn twice
      const e0 = crossing(ax, ay, bx, by, m);
      const e1 = crossing(bx, by, cx, cy, m);
      const e2 = crossing(cx, cy, ax, ay, m);
      if (e0 > -1e8) { l = min(l, e0); r = max(r, e0); }
      if (e1 > -1e8) { l = min(l, e1); r = max(r, e1); }
      if (e2 > -1e8) { l = min(l, e2); r = max(r, e2); }
      const from = max(0, <i32>Mathf.ceil(l - 0.5));
      const to = min(w, <i32>Mathf.ceil(r - 0.5));
      if (from >= to) continue;
      const x0 = <f32>from + 0.5 - ax;
      let u = <i32>((ua + ux * x0 + uy * (m - ay) - 0.5) * 65536);
      let v = <i32>((va + vx * x0 + vy * (m - ay) - 0.5) * 65536);
      const du = <i32>(ux * 65536);
      const dv = <i32>(vx * 65536);
      let d = dst + y * ds + from;
      for (let x = from; x < to; x++) {
        const iu = min(max(u >> 16, 0), side - 2);
        const iv = min(max(v >> 16, 0), side - 2);
        const p = texture + 4 * (iv * side + iu);
        const fu = (u >> 8) & 255;
        const fv = (v >> 8) & 255;
        const alpha = mixed(p, side, fu, fv);
        if (alpha > 1) {
          let k = (alpha * strength) >> 8;
          if (mask) k = (k * (<i32>load<u8>(mask + d - dst) + 1)) >> 8;
          const own = <i32>load<u8>(d);
          if (way == 0) {
            const to = min(((own - 16) * mixed(p + 1, side, fu, fv) >> 7) + 16, 235);
            store<u8>(d, own + (((to - own) * k + 128) >> 8));
          } else if (way == 4) store<u8>(d, max(own, k));
          else if (way == 5) store<u8>(d, own + ((max(0, level - own) * k) >> 8));
          else if (way == 6) store<u8>(d, min(own + ((max(0, own - level) * k) >> 8), 235));
          else store<u8>(d, own + (((mixed(p + way, side, fu, fv) - own) * k + 128) >> 8));
        }
        u += du;
        v += dv;
        d++;
      }
    }
  }
}

// @ts-ignore: decorator
@inline
function mixed(p: usize, side: i32, fu: i32, fv: i32): i32 {
  const a = <i32>load<u8>(p);
  const b = <i32>load<u8>(p, 4);
  const c = <i32>load<u8>(p + 4 * side);
  const d = <i32>load<u8>(p + 4 * side, 4);
  const m = (a << 8) + (b - a) * fu;
  const n = (c << 8) + (d - c) * fu;
  return ((m << 8) + (n - m) * fv + 32768) >> 16;
}

// @ts-ignore: decorator
@inline
function crossing(ax: f32, ay: f32, bx: f32, by: f32, y: f32): f32 {
  if (ay <= y == by <= y) return -1e9;
  return ay < by ? ax + ((bx - ax) * (y - ay)) / (by - ay) : bx + ((ax - bx) * (y - by)) / (ay - by);
}

// ---------------------------------------------------------------- following

/** How different two places of the same or another picture are: the sum over w by h pixels. */
export function apart(a: usize, as: i32, b: usize, bs: i32, w: i32, h: i32): i32 {
  let sum = i32x4.splat(0);
  for (let y = 0; y < h; y++) {
    let row = i16x8.splat(0);
    for (let x = 0; x < w; x += 16) {
      const p = v128.load(a + y * as + x);
      const q = v128.load(b + y * bs + x);
      row = i16x8.add(row, i16x8.extadd_pairwise_i8x16_u(v128.or(i8x16.sub_sat_u(p, q), i8x16.sub_sat_u(q, p))));
    }
    sum = i32x4.add(sum, i32x4.extadd_pairwise_i16x8_u(row));
  }
  return i32x4.extract_lane(sum, 0) + i32x4.extract_lane(sum, 1) + i32x4.extract_lane(sum, 2) + i32x4.extract_lane(sum, 3);
}

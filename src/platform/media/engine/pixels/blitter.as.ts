// The blitter: all work on pixels, compiled from AssemblyScript to WebAssembly by the build.
// A plane is a pointer and a stride; strides are multiples of 16, so whole rows can be worked on 16
// pixels at a time. Pictures are I420 in BT.709 limited range; a picture with alpha holds its planes
// premultiplied, with one alpha plane at full and one at half size.

export function reserve(size: usize): usize {
  return heap.alloc(size);
}

export function release(pointer: usize): void {
  heap.free(pointer);
}

// ---------------------------------------------------------------- scaling

/** Half the size in both directions, each pixel the mean of four: before a strong reduction. */
export function halve(src: usize, ss: i32, dst: usize, ds: i32, w: i32, h: i32): void {
  const one = i16x8.splat(1);
  for (let y = 0; y < h; y++) {
    const a = src + 2 * y * ss;
    const b = a + ss;
    const d = dst + y * ds;
    for (let x = 0; x < w; x += 8) {
      const m = i8x16.avgr_u(v128.load(a + 2 * x), v128.load(b + 2 * x));
      const pairs = i16x8.shr_u(i16x8.add(i16x8.extadd_pairwise_i8x16_u(m), one), 1);
      v128.store64_lane(d + x, i8x16.narrow_i16x8_u(pairs, pairs), 0);
    }
  }
}

/** 8 columns of a scaled row: where they start, which pairs of bytes they mix and how much of each. */
const GROUP: i32 = 64;

function planColumns(table: usize, w: i32, sw: i32, u0: i32, du: i32): void {
  for (let x = 0; x < w; x += 8) {
    const group = table + (x >> 3) * GROUP;
    let lowest = i32.MAX_VALUE;
    let highest = 0;
    for (let i = 0; i < 8; i++) {
      const at = clampTo(u0 + (x + i) * du, (sw - 1) << 16) >> 16;
      lowest = min(lowest, at);
      highest = max(highest, at);
    }
    store<i32>(group, lowest);
    store<i32>(group, highest - lowest <= 14 ? 1 : 0, 4);
    for (let i = 0; i < 8; i++) {
      const at = clampTo(u0 + (x + i) * du, (sw - 1) << 16);
      const from = (at >> 16) - lowest;
      const weight = (at >> 9) & 127;
      store<u8>(group + 16 + 2 * i, <u8>from);
      store<u8>(group + 17 + 2 * i, <u8>(from + 1));
      store<i16>(group + 32 + 4 * i, <i16>(128 - weight));
      store<i16>(group + 34 + 4 * i, <i16>weight);
    }
  }
}

// @ts-ignore: decorator
@inline
function clampTo(value: i32, highest: i32): i32 {
  return value < 0 ? 0 : value > highest ? highest : value;
}

/**
 * Bilinear. (u0, v0) is the place in the source of the first pixel's centre, (du, dv) the step, both in
 * 16.16; a negative step mirrors. `room`: one source row and 8 bytes a column of the result.
 */
export function scale(
  src: usize,
  ss: i32,
  sw: i32,
  sh: i32,
  dst: usize,
  ds: i32,
  w: i32,
  h: i32,
  u0: i32,
  du: i32,
  v0: i32,
  dv: i32,
  room: usize,
): void {
  const table = room + ((sw + 63) & ~15);
  planColumns(table, w, sw, u0, du);
  const edge0 = clampTo(u0, (sw - 1) << 16) >> 16;
  const edge1 = clampTo(u0 + (w - 1) * du, (sw - 1) << 16) >> 16;
  const first = min(edge0, edge1) & ~15;
  const last = max(edge0, edge1) + 2;
  const half = i16x8.splat(64);
  const round = i32x4.splat(64);
  for (let y = 0; y < h; y++) {
    const v = clampTo(v0 + y * dv, (sh - 1) << 16);
    const weight = (v >> 9) & 127;
    let row = src + (v >> 16) * ss;
    if (weight) {
      const next = row + ss;
      const a = i16x8.splat(<i16>(128 - weight));
      const b = i16x8.splat(<i16>weight);
      for (let x = first; x < last; x += 16) {
        const p = v128.load(row + x);
        const q = v128.load(next + x);
        const low = i16x8.add(
          i16x8.mul(i16x8.extend_low_i8x16_u(p), a),
          i16x8.mul(i16x8.extend_low_i8x16_u(q), b),
        );
        const high = i16x8.add(
          i16x8.mul(i16x8.extend_high_i8x16_u(p), a),
          i16x8.mul(i16x8.extend_high_i8x16_u(q), b),
        );
        v128.store(
          room + x,
          i8x16.narrow_i16x8_u(
            i16x8.shr_u(i16x8.add(low, half), 7),
            i16x8.shr_u(i16x8.add(high, half), 7),
          ),
        );
      }
      row = room;
    }
    const d = dst + y * ds;
    for (let x = 0; x < w; x += 8) {
      const group = table + (x >> 3) * GROUP;
      let result: v128;
      if (load<i32>(group, 4)) {
        const pairs = i8x16.swizzle(v128.load(row + load<i32>(group)), v128.load(group, 16));
        const low = i32x4.dot_i16x8_s(i16x8.extend_low_i8x16_u(pairs), v128.load(group, 32));
        const high = i32x4.dot_i16x8_s(i16x8.extend_high_i8x16_u(pairs), v128.load(group, 48));
        result = i16x8.narrow_i32x4_s(
          i32x4.shr_u(i32x4.add(low, round), 7),
          i32x4.shr_u(i32x4.add(high, round), 7),
        );
        result = i8x16.narrow_i16x8_u(result, result);
      } else {
        // the 8 columns lie too far apart for one load
        result = i64x2.splat(0);
        let packed: u64 = 0;
        for (let i = 0; i < 8; i++) {
          const at = clampTo(u0 + (x + i) * du, (sw - 1) << 16);
          const f = (at >> 9) & 127;
          const p = row + (at >> 16);
          const value = (<i32>load<u8>(p) * (128 - f) + <i32>load<u8>(p, 1) * f + 64) >> 7;
          packed |= (<u64>value) << (8 * i);
        }
        result = i64x2.replace_lane(result, 0, packed);
      }
      if (x + 8 <= w) v128.store64_lane(d + x, result, 0);
      else {
        let rest = <u64>i64x2.extract_lane(result, 0);
        for (let i = x; i < w; i++) {
          store<u8>(d + i, <u8>rest);
          rest >>= 8;
        }
      }
    }
  }
}

/** Of a scaled column or row: which pixels it mixes, and how much of each in 1/64. */
const TAPS_ROOM: i32 = 24;

/**
 * The same as `scale` with a choice of how many pixels in a row are mixed: 1 the nearest, 4 bicubic, 6
 * Lanczos. `room`: one source row and 24 bytes for each column of the result and one more.
 */
export function scaleBy(
  taps: i32,
  src: usize,
  ss: i32,
  sw: i32,
  sh: i32,
  dst: usize,
  ds: i32,
  w: i32,
  h: i32,
  u0: i32,
  du: i32,
  v0: i32,
  dv: i32,
  room: usize,
): void {
  const line = room + ((sw + 63) & ~15);
  const table = line + TAPS_ROOM;
  for (let x = 0; x < w; x++) planTaps(table + x * TAPS_ROOM, taps, u0 + x * du, sw);
  const half = i16x8.splat(32);
  for (let y = 0; y < h; y++) {
    planTaps(line, taps, v0 + y * dv, sh);
    for (let x = 0; x < sw; x += 16) {
      let low = half;
      let high = half;
      for (let tap = 0; tap < taps; tap++) {
        const at = line + 4 * tap;
        const weight = i16x8.splat(load<i16>(at, 2));
        const row = v128.load(src + <i32>load<i16>(at) * ss + x);
        low = i16x8.add(low, i16x8.mul(i16x8.extend_low_i8x16_u(row), weight));
        high = i16x8.add(high, i16x8.mul(i16x8.extend_high_i8x16_u(row), weight));
      }
      v128.store(room + x, i8x16.narrow_i16x8_u(i16x8.shr_s(low, 6), i16x8.shr_s(high, 6)));
    }
    for (let x = 0; x < w; x++) {
      let sum = 32;
      for (let tap = 0; tap < taps; tap++) {
        const at = table + x * TAPS_ROOM + 4 * tap;
        sum += <i32>load<u8>(room + load<i16>(at)) * <i32>load<i16>(at, 2);
      }
      store<u8>(dst + y * ds + x, <u8>clampTo(sum >> 6, 255));
    }
  }
}

function planTaps(at: usize, taps: i32, place: i32, size: i32): void {
  const position = <f64>place / 65536;
  const first = taps == 1 ? <i32>Math.floor(position + 0.5) : <i32>Math.floor(position) - taps / 2 + 1;
  let sum = 0.0;
  for (let tap = 0; tap < taps; tap++) sum += kernel(taps, position - <f64>(first + tap));
  let rest = 64;
  let middle = at;
  for (let tap = 0; tap < taps; tap++) {
    const share = <i32>Math.round((64 * kernel(taps, position - <f64>(first + tap))) / sum);
    store<i16>(at + 4 * tap, <i16>min(size - 1, max(0, first + tap)));
    store<i16>(at + 4 * tap, <i16>share, 2);
    if (share > <i32>load<i16>(middle, 2)) middle = at + 4 * tap;
    rest -= share;
  }
  store<i16>(middle, load<i16>(middle, 2) + <i16>rest, 2);
}

function kernel(taps: i32, distance: f64): f64 {
  const x = Math.abs(distance);
  if (taps == 1 || x < 1e-9) return 1;
  if (taps == 6) {
    const angle = Math.PI * x;
    return x >= 3 ? 0 : (3 * Math.sin(angle) * Math.sin(angle / 3)) / (angle * angle);
  }
  if (x < 1) return (1.5 * x - 2.5) * x * x + 1;
  return x < 2 ? ((-0.5 * x + 2.5) * x - 4) * x + 2 : 0;
}

/**
 * Any affine placement, bilinear. The source position of pixel (x, y) is (u0 + x*ux + y*uy, v0 + x*vx +
 * y*vy) in 16.16. Outside the source the result fades to `outside` within one pixel: that smooths the
 * edges of alpha planes and of premultiplied ones.
 */
export function turn(
  src: usize,
  ss: i32,
  sw: i32,
  sh: i32,
  dst: usize,
  ds: i32,
  w: i32,
  h: i32,
  u0: i32,
  v0: i32,
  ux: i32,
  uy: i32,
  vx: i32,
  vy: i32,
): void {
  const farU = sw << 16;
  const farV = sh << 16;
  for (let y = 0; y < h; y++) {
    let u = u0 + y * uy;
    let v = v0 + y * vy;
    const d = dst + y * ds;
    for (let x = 0; x < w; x++, u += ux, v += vx) {
      if (u <= -65536 || v <= -65536 || u >= farU || v >= farV) {
        store<u8>(d + x, 0);
        continue;
      }
      const iu = u >> 16;
      const iv = v >> 16;
      const fu = (u >> 8) & 255;
      const fv = (v >> 8) & 255;
      const p = src + iv * ss + iu;
      let top: i32;
      let bottom: i32;
      if (iu >= 0 && iv >= 0 && iu + 1 < sw && iv + 1 < sh) {
        const a = <i32>load<u8>(p);
        const b = <i32>load<u8>(p + ss);
        top = (a << 8) + (<i32>load<u8>(p, 1) - a) * fu;
        bottom = (b << 8) + (<i32>load<u8>(p + ss, 1) - b) * fu;
      } else {
        const left = iu >= 0;
        const right = iu + 1 < sw;
        top = 0;
        bottom = 0;
        if (iv >= 0) {
          if (left) top += <i32>load<u8>(p) * (256 - fu);
          if (right) top += <i32>load<u8>(p, 1) * fu;
        }
        if (iv + 1 < sh) {
          if (left) bottom += <i32>load<u8>(p + ss) * (256 - fu);
          if (right) bottom += <i32>load<u8>(p + ss, 1) * fu;
        }
      }
      store<u8>(d + x, <u8>(((top << 8) + (bottom - top) * fv + 32768) >> 16));
    }
  }
}

/** Turns a plane of w x h clockwise by so many quarters, in blocks that stay in the cache. */
export function quarter(
  src: usize,
  ss: i32,
  w: i32,
  h: i32,
  dst: usize,
  ds: i32,
  quarters: i32,
): void {
  const dw = quarters == 2 ? w : h;
  const dh = quarters == 2 ? h : w;
  // where the first pixel comes from, and how far apart its neighbours to the right and below lie
  const first = quarters == 1 ? (h - 1) * ss : quarters == 2 ? (h - 1) * ss + w - 1 : w - 1;
  const right = quarters == 1 ? -ss : quarters == 2 ? -1 : ss;
  const down = quarters == 1 ? 1 : quarters == 2 ? -ss : -1;
  for (let top = 0; top < dh; top += 32)
    for (let left = 0; left < dw; left += 32) {
      const bottom = min(top + 32, dh);
      const end = min(left + 32, dw);
      for (let y = top; y < bottom; y++) {
        let from = src + first + y * down + left * right;
        for (let x = left; x < end; x++, from += right) store<u8>(dst + y * ds + x, load<u8>(from));
      }
    }
}

// ---------------------------------------------------------------- mixing

// @ts-ignore: decorator
@inline
function by255(value: v128): v128 {
  const sum = i16x8.add(value, i16x8.splat(128));
  return i16x8.shr_u(i16x8.add(sum, i16x8.shr_u(sum, 8)), 8);
}

// @ts-ignore: decorator
@inline
function times(a: v128, b: v128): v128 {
  return i8x16.narrow_i16x8_u(
    by255(i16x8.mul(i16x8.extend_low_i8x16_u(a), i16x8.extend_low_i8x16_u(b))),
    by255(i16x8.mul(i16x8.extend_high_i8x16_u(a), i16x8.extend_high_i8x16_u(b))),
  );
}

/** Lays a premultiplied plane over another. */
export function blend(
  src: usize,
  alpha: usize,
  ss: i32,
  dst: usize,
  ds: i32,
  w: i32,
  h: i32,
): void {
  const full = i8x16.splat(-1);
  for (let y = 0; y < h; y++) {
    const s = src + y * ss;
    const a = alpha + y * ss;
    const d = dst + y * ds;
    let x = 0;
    for (; x + 16 <= w; x += 16) {
      const rest = v128.xor(v128.load(a + x), full);
      if (!v128.any_true(rest)) v128.store(d + x, v128.load(s + x));
      else if (i8x16.all_true(i8x16.eq(rest, full))) continue;
      else v128.store(d + x, i8x16.add_sat_u(times(v128.load(d + x), rest), v128.load(s + x)));
    }
    for (; x < w; x++) {
      const under = (<u32>load<u8>(d + x) * (255 - <u32>load<u8>(a + x)) + 127) / 255;
      store<u8>(d + x, <u8>min(under + <u32>load<u8>(s + x), 255));
    }
  }
}

/** Multiplies each of n bytes by the one in `by`; both may be the same. */
export function multiply(plane: usize, by: usize, n: i32): void {
  for (let i = 0; i < n; i += 16)
    v128.store(plane + i, times(v128.load(plane + i), v128.load(by + i)));
}

/** Multiplies n bytes by level/255. */
export function fade(plane: usize, level: i32, n: i32): void {
  const by = i8x16.splat(<i8>level);
  for (let i = 0; i < n; i += 16) v128.store(plane + i, times(v128.load(plane + i), by));
}

/** dst = a + (b - a) * level / 255, n bytes: the cross-fade of two pictures. */
export function mix(a: usize, b: usize, level: i32, dst: usize, n: i32): void {
  const more = i16x8.splat(<i16>level);
  const less = i16x8.splat(<i16>(255 - level));
  for (let i = 0; i < n; i += 16) {
    const p = v128.load(a + i);
    const q = v128.load(b + i);
    const low = i16x8.add(
      i16x8.mul(i16x8.extend_low_i8x16_u(p), less),
      i16x8.mul(i16x8.extend_low_i8x16_u(q), more),
    );
    const high = i16x8.add(
      i16x8.mul(i16x8.extend_high_i8x16_u(p), less),
      i16x8.mul(i16x8.extend_high_i8x16_u(q), more),
    );
    v128.store(dst + i, i8x16.narrow_i16x8_u(by255(low), by255(high)));
  }
}

// ---------------------------------------------------------------- colours

/** Interleaved U and V, as cameras give them, into two planes. */
export function split(src: usize, ss: i32, u: usize, v: usize, ds: i32, w: i32, h: i32): void {
  const low = i16x8.splat(255);
  for (let y = 0; y < h; y++)
    for (let x = 0; x < w; x += 16) {
      const a = v128.load(src + y * ss + 2 * x);
      const b = v128.load(src + y * ss + 2 * x, 16);
      const at = y * ds + x;
      v128.store(u + at, i8x16.narrow_i16x8_u(v128.and(a, low), v128.and(b, low)));
      v128.store(v + at, i8x16.narrow_i16x8_u(i16x8.shr_u(a, 8), i16x8.shr_u(b, 8)));
    }
}

/**
 * Another matrix or range to BT.709 limited, in place. With factors in 1/4096:
 * Y' = Y*yy + (U-128)*yu + (V-128)*yv + offset; U' and V' from (U-128), (V-128).
 */
export function convert(
  y: usize,
  ys: i32,
  u: usize,
  v: usize,
  cs: i32,
  w: i32,
  h: i32,
  yy: i32,
  yu: i32,
  yv: i32,
  offset: i32,
  uu: i32,
  uv: i32,
  vu: i32,
  vv: i32,
): void {
  const middle = i16x8.splat(128);
  // products of 16 bits keep their upper half: factors are given in 1/4096, values are lifted by 5 bits
  const kyy = i16x8.splat(<i16>yy);
  const kyu = i16x8.splat(<i16>yu);
  const kyv = i16x8.splat(<i16>yv);
  const kuu = i16x8.splat(<i16>uu);
  const kuv = i16x8.splat(<i16>uv);
  const kvu = i16x8.splat(<i16>vu);
  const kvv = i16x8.splat(<i16>vv);
  const add = i16x8.splat(<i16>(offset * 8 + 4));
  const four = i16x8.splat(4);
  const plain = yy == 4096;
  for (let row = 0; row < h; row += 2) {
    const pu = u + (row >> 1) * cs;
    const pv = v + (row >> 1) * cs;
    const p0 = y + row * ys;
    for (let x = 0; x < w; x += 16) {
      const cu = i16x8.shl(i16x8.sub(v128.load8x8_u(pu + (x >> 1)), middle), 7);
      const cv = i16x8.shl(i16x8.sub(v128.load8x8_u(pv + (x >> 1)), middle), 7);
      // in 1/8: (value << 7) * (factor << 12) >> 15 = value * factor << 4; halved below
      const delta = i16x8.add(
        i16x8.shr_s(i16x8.add(i16x8.q15mulr_sat_s(cu, kyu), i16x8.q15mulr_sat_s(cv, kyv)), 1),
        add,
      );
      const left = i16x8.shuffle(delta, delta, 0, 0, 1, 1, 2, 2, 3, 3);
      const right = i16x8.shuffle(delta, delta, 4, 4, 5, 5, 6, 6, 7, 7);
      for (let i = 0; i < 2; i++) {
        const p = p0 + i * ys + x;
        const source = v128.load(p);
        let a = i16x8.extend_low_i8x16_u(source);
        let b = i16x8.extend_high_i8x16_u(source);
        if (plain) {
          a = i16x8.shl(a, 3);
          b = i16x8.shl(b, 3);
        } else {
          a = i16x8.q15mulr_sat_s(i16x8.shl(a, 6), kyy);
          b = i16x8.q15mulr_sat_s(i16x8.shl(b, 6), kyy);
        }
        v128.store(
          p,
          i8x16.narrow_i16x8_u(
            i16x8.shr_s(i16x8.add(a, left), 3),
            i16x8.shr_s(i16x8.add(b, right), 3),
          ),
        );
      }
      const nu = i16x8.add(i16x8.q15mulr_sat_s(cu, kuu), i16x8.q15mulr_sat_s(cv, kuv));
      const nv = i16x8.add(i16x8.q15mulr_sat_s(cu, kvu), i16x8.q15mulr_sat_s(cv, kvv));
      const tu = i16x8.add(i16x8.shr_s(i16x8.add(i16x8.shr_s(nu, 1), four), 3), middle);
      const tv = i16x8.add(i16x8.shr_s(i16x8.add(i16x8.shr_s(nv, 1), four), 3), middle);
      v128.store64_lane(pu + (x >> 1), i8x16.narrow_i16x8_u(tu, tu), 0);
      v128.store64_lane(pv + (x >> 1), i8x16.narrow_i16x8_u(tv, tv), 0);
    }
  }
}

// @ts-ignore: decorator
@inline
function luma(r: i32, g: i32, b: i32): i32 {
  return (r * 11966 + g * 40254 + b * 4064 + (16 << 16) + 32768) >> 16;
}

/**
 * RGBA (not premultiplied) to planes of even size w x h; a source smaller by a row or column repeats its
 * last one. `alpha` and `half` are 0 for a picture without transparency.
 */
export function fromRgba(
  src: usize,
  sw: i32,
  sh: i32,
  y: usize,
  ys: i32,
  u: usize,
  v: usize,
  cs: i32,
  alpha: usize,
  half: usize,
  w: i32,
  h: i32,
): void {
  for (let j = 0; j < h; j += 2)
    for (let i = 0; i < w; i += 2) {
      let r = 0;
      let g = 0;
      let b = 0;
      let a = 0;
      for (let k = 0; k < 4; k++) {
        const px = i + (k & 1);
        const py = j + (k >> 1);
        const p = src + ((min(py, sh - 1) * sw + min(px, sw - 1)) << 2);
        const pa = alpha ? <i32>load<u8>(p, 3) : 255;
        const pr = <i32>load<u8>(p) * pa;
        const pg = <i32>load<u8>(p, 1) * pa;
        const pb = <i32>load<u8>(p, 2) * pa;
        const at = py * ys + px;
        if (alpha) store<u8>(alpha + at, <u8>pa);
        // 16 + 0.1826 R + 0.6142 G + 0.0620 B, times alpha
        const light = (pr * 748 + pg * 2516 + pb * 254) / 255 + pa * 16 * 4096 / 255;
        store<u8>(y + at, <u8>((light + 2048) >> 12));
        r += pr;
        g += pg;
        b += pb;
        a += pa;
      }
      const at = (j >> 1) * cs + (i >> 1);
      // the sums are those of four pixels, times 255
      if (alpha) store<u8>(half + at, <u8>((a + 2) >> 2));
      const middle = a * 128 * 1024 / 255 + 2048;
      store<u8>(u + at, <u8>(((r * -412 + g * -1387 + b * 1799) / 1020 + middle) >> 12));
      store<u8>(v + at, <u8>(((r * 1799 + g * -1634 + b * -165) / 1020 + middle) >> 12));
    }
}

// ---------------------------------------------------------------- interlaced pictures

/**
 * Keeps the even lines (kept 0) or the odd ones and makes the others anew, in place: 0 the kept line beside
 * it again, 1 every line the mean with the next, 2 the mean of the lines around, 3 the same only where the
 * picture differs from the one before, which is then replaced by this one.
 */
export function deinterlace(
  plane: usize,
  stride: i32,
  w: i32,
  h: i32,
  kept: i32,
  way: i32,
  before: usize,
): void {
  if (way == 1) {
    for (let y = 0; y + 1 < h; y++)
      for (let x = 0; x < w; x += 16) {
        const p = plane + y * stride + x;
        v128.store(p, i8x16.avgr_u(v128.load(p), v128.load(p + stride)));
      }
    return;
  }
  const still = i8x16.splat(12);
  for (let y = 1 - kept; y < h; y += 2) {
    const above = y > 0 ? -stride : stride;
    const below = y + 1 < h ? stride : -stride;
    for (let x = 0; x < w; x += 16) {
      const at = y * stride + x;
      const p = plane + at;
      if (way == 0) {
        v128.store(p, v128.load(p + (kept ? below : above)));
        continue;
      }
      const over = v128.load(p + above);
      const under = v128.load(p + below);
      let line = i8x16.avgr_u(over, under);
      if (way == 3) {
        const b = before + at;
        const own = v128.load(p);
        const change = i8x16.max_u(
          apart(own, v128.load(b)),
          i8x16.max_u(apart(over, v128.load(b + above)), apart(under, v128.load(b + below))),
        );
        line = v128.bitselect(line, own, i8x16.gt_u(change, still));
        v128.store(b, own);
      }
      v128.store(p, line);
    }
  }
  if (way == 3)
    for (let y = kept; y < h; y += 2)
      memory.copy(before + y * stride, plane + y * stride, w);
}

// @ts-ignore: decorator
@inline
function apart(a: v128, b: v128): v128 {
  return v128.or(i8x16.sub_sat_u(a, b), i8x16.sub_sat_u(b, a));
}

// ---------------------------------------------------------------- effects

/** The mean of each pixel and its neighbours, weighted 1 2 1 in both directions. */
export function smooth(src: usize, ss: i32, dst: usize, ds: i32, w: i32, h: i32, row: usize): void {
  const mid = row + 16;
  for (let y = 0; y < h; y++) {
    const p = src + y * ss;
    const above = y > 0 ? p - ss : p;
    const below = y + 1 < h ? p + ss : p;
    for (let x = 0; x < w; x += 16)
      v128.store(
        mid + x,
        i8x16.avgr_u(
          v128.load(p + x),
          i8x16.avgr_u(v128.load(above + x), v128.load(below + x)),
        ),
      );
    // beyond the edges the picture goes on as it ends
    store<u8>(mid - 1, load<u8>(mid));
    store<u8>(mid + w, load<u8>(mid + w - 1));
    const d = dst + y * ds;
    for (let x = 0; x < w; x += 16)
      v128.store(
        d + x,
        i8x16.avgr_u(
          v128.load(mid + x),
          i8x16.avgr_u(v128.load(mid + x - 1), v128.load(mid + x + 1)),
        ),
      );
  }
}

/** Away from the smoothed plane by amount/64: details come out. */
export function sharpen(plane: usize, soft: usize, n: i32, amount: i32): void {
  const k = i16x8.splat(<i16>amount);
  const half = i16x8.splat(32);
  for (let i = 0; i < n; i += 16) {
    const p = v128.load(plane + i);
    const s = v128.load(soft + i);
    const a = i16x8.extend_low_i8x16_u(p);
    const b = i16x8.extend_high_i8x16_u(p);
    const da = i16x8.sub(a, i16x8.extend_low_i8x16_u(s));
    const db = i16x8.sub(b, i16x8.extend_high_i8x16_u(s));
    v128.store(
      plane + i,
      i8x16.narrow_i16x8_u(
        i16x8.add(a, i16x8.shr_s(i16x8.add(i16x8.mul(da, k), half), 6)),
        i16x8.add(b, i16x8.shr_s(i16x8.add(i16x8.mul(db, k), half), 6)),
      ),
    );
  }
}

/** The smallest of each pixel and its neighbours: a matte's edge moves inwards. */
export function shrink(src: usize, dst: usize, stride: i32, w: i32, h: i32, row: usize): void {
  const mid = row + 16;
  for (let y = 0; y < h; y++) {
    const p = src + y * stride;
    const above = y > 0 ? p - stride : p;
    const below = y + 1 < h ? p + stride : p;
    for (let x = 0; x < w; x += 16)
      v128.store(
        mid + x,
        i8x16.min_u(
          v128.load(p + x),
          i8x16.min_u(v128.load(above + x), v128.load(below + x)),
        ),
      );
    store<u8>(mid - 1, 255);
    store<u8>(mid + w, 255);
    for (let x = 0; x < w; x += 16)
      v128.store(
        dst + y * stride + x,
        i8x16.min_u(
          v128.load(mid + x),
          i8x16.min_u(v128.load(mid + x - 1), v128.load(mid + x + 1)),
        ),
      );
  }
}

/**
 * How much of each pixel remains, by its colour: `keep` holds a byte for each U/2, V/2 and Y/32, `tint` what
 * is added to U and V. All planes at half size but the luma.
 */
export function key(
  y: usize,
  ys: i32,
  u: usize,
  v: usize,
  cs: i32,
  w: i32,
  h: i32,
  keep: usize,
  tint: usize,
  matte: usize,
): void {
  for (let j = 0; j < h; j++)
    for (let i = 0; i < w; i++) {
      const at = j * cs + i;
      const pu = <usize>load<u8>(u + at);
      const pv = <usize>load<u8>(v + at);
      const luma = <usize>load<u8>(y + 2 * j * ys + 2 * i);
      const colour = ((pu >> 1) << 7) | (pv >> 1);
      store<u8>(matte + at, load<u8>(keep + (((luma >> 5) << 14) | colour)));
      const change = tint + 2 * colour;
      store<u8>(u + at, <u8>clampTo(<i32>pu + <i32>load<i8>(change), 255));
      store<u8>(v + at, <u8>clampTo(<i32>pv + <i32>load<i8>(change, 1), 255));
    }
}

/**
 * A colour table: for each U/4, V/4 and Y/4 what is added to Y, U and V (16 bits each, the fourth unused),
 * times amount/256. Between two steps of Y it is a straight line.
 */
export function recolour(
  y: usize,
  ys: i32,
  u: usize,
  v: usize,
  cs: i32,
  w: i32,
  h: i32,
  table: usize,
  amount: i32,
): void {
  for (let j = 0; j < h; j++)
    for (let i = 0; i < w; i++) {
      const at = j * cs + i;
      const pu = <i32>load<u8>(u + at);
      const pv = <i32>load<u8>(v + at);
      const column = table + ((<usize>(((pu >> 2) << 6) | (pv >> 2))) << 9);
      const first = y + 2 * j * ys + 2 * i;
      const entry = column + ((<usize>load<u8>(first) >> 2) << 3);
      lift(first, column, amount);
      lift(first + 1, column, amount);
      lift(first + ys, column, amount);
      lift(first + ys + 1, column, amount);
      store<u8>(u + at, <u8>clampTo(pu + ((<i32>load<i16>(entry, 2) * amount) >> 8), 255));
      store<u8>(v + at, <u8>clampTo(pv + ((<i32>load<i16>(entry, 4) * amount) >> 8), 255));
    }
}

// @ts-ignore: decorator
@inline
function lift(pixel: usize, column: usize, amount: i32): void {
  const value = <i32>load<u8>(pixel);
  const entry = column + ((<usize>(value >> 2)) << 3);
  const a = <i32>load<i16>(entry);
  const b = value < 252 ? <i32>load<i16>(entry, 8) : a;
  const change = (a * 4 + (b - a) * (value & 3)) * amount;
  store<u8>(pixel, <u8>clampTo(value + ((change + 512) >> 10), 255));
}

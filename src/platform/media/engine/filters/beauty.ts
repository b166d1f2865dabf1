/*
 * Changes the people in a picture in place, following the host's settings. Update stores the look
 * and points the material slots at their folders, wishes then tells which people have to be found,
 * and apply works with those that were. Faces and body first pass through a fade, whose share
 * scales the strengths. Skin, light and makeup are painted on the face as it was filmed, the
 * shapes gather in one net that moves the painted pixels, and props, legs, colours and sharpness
 * follow. Look, fades and slots last from picture to picture; close releases the materials and the
 * drawing helpers.
 */
import { clamp } from "#platform/media/engine/filters/clamp.ts";
import type { Effect, Matte } from "#platform/media/engine/filters/effect.ts";
import {
  longLegs,
  shapeBody,
  stretchedSegments,
} from "#platform/media/engine/filters/person/bodyShape.ts";
import {
  type Face,
  measure,
  placeOf,
  shapeFace,
} from "#platform/media/engine/filters/person/faceShape.ts";
import type { BodyPoint } from "#platform/media/engine/filters/person/findPeople.ts";
import { Lips, type PlaneMasks } from "#platform/media/engine/filters/person/lips.ts";
import { type Look, lookIn } from "#platform/media/engine/filters/person/lookSettings.ts";
import {
  FaceBrush,
  partOfFace,
  type Target,
  Way,
} from "#platform/media/engine/filters/person/material.ts";
import {
  type MakeupLayer,
  MaterialPackage,
  type Prop,
} from "#platform/media/engine/filters/person/materialPackage.ts";
import { Net } from "#platform/media/engine/filters/person/net.ts";
import { pixels, room } from "#platform/media/engine/filters/person/pixels.ts";
import { Rows } from "#platform/media/engine/filters/person/rows.ts";
import { type SeenFace, Skin } from "#platform/media/engine/filters/person/skin.ts";
import type {
  KnownFace,
  People,
  PeopleWishes,
} from "#platform/media/engine/filters/person/tracker.ts";
import { SteadyLight } from "#platform/media/engine/filters/steadyLight.ts";
import { bytes, type Picture } from "#platform/media/engine/pixels/picture.ts";
import type { Settings } from "#platform/media/programme/programme.ts";

/** A face that comes or goes does so softly, in five pictures. */
const STEP = 0.2;
/** The clearest picture adds so much of what its details differ, but never more than so many levels. */
const CLEAREST = 70;
const MOST_CLEARER = 14;

type Strengths = Readonly<Record<string, number>>;

/** Everything that a host changes about the people before a camera: skin, shapes, makeup, props. */
export class Beauty implements Effect {
  /**
   * Begins with the look of empty settings, so that the getters and apply work before the first
   * update.
   */
  #look: Look = lookIn({});
  readonly #onChange: () => void;
  readonly #steadyLight = new SteadyLight();
  readonly #skin = new Skin();
  readonly #net = new Net();
  readonly #rows = new Rows();
  readonly #brush = new FaceBrush();
  readonly #lips = new Lips();
  /**
   * Slots share their index with the makeup of the look. One is made when first used, so there can
   * be holes, which turn into undefined when the array is spread.
   */
  readonly #makeup: MaterialPackage[] = [];
  readonly #prop: MaterialPackage;
  /** How far faces and body have faded in; while they fade out the last ones that were seen count. */
  readonly #faces = new Map<KnownFace["id"], Fading<Face>>();
  readonly #body = new Fading<readonly BodyPoint[]>();

  constructor(onChange: () => void) {
    this.#onChange = onChange;
    this.#prop = new MaterialPackage(onChange);
  }

  update(settings: Settings): void {
    const look = lookIn(settings);
    this.#look = look;
    if (!look.isSteady) this.#steadyLight.forget();
    for (const [i, { folder, strength }] of look.makeup.entries()) {
      // The first slot also carries colours for the whole picture. With strength 0 and colours 0.5
      // it stays in use although none of its layers are painted; any other slot at strength 0 does
      // not.
      const used = strength > 0 || (i === 0 && look.makeupColours > 0) ? folder : "";
      // A slot once made is kept and only given another folder, so it stays until close.
      if (used && !this.#makeup[i]) this.#makeup[i] = new MaterialPackage(this.#onChange);
      const slot = this.#makeup[i];
      if (!slot) continue;
      slot.folder = used;
      if (i === 0) slot.colourStrength = look.makeupColours;
    }
    this.#prop.folder = look.prop;
  }

  /**
   * Materials on their way count through the face wish, so a look that is still loading is not
   * idle.
   */
  get isIdle(): boolean {
    const { skin, clearness, legs } = this.#look;
    const { face, body } = this.wishes;
    const isPlain = !skin && clearness === 0 && !legs && !face && !body && !this.#hasColours;
    return isPlain && !this.#look.isSteady;
  }

  /**
   * Worked out anew at each read, because the answer changes with update and also when a material
   * arrives.
   */
  get wishes(): PeopleWishes {
    const { skin, face, lights, body, legs } = this.#look;
    const layers = this.#layers;
    // Legs given by a strength are measured on the body; the other form names its segments itself
    // and needs nobody to be found.
    const hasBody = Object.keys(body).length > 0 || (legs !== undefined && "strength" in legs);
    const hasFace = [face, lights].some((strengths) => Object.keys(strengths).length > 0);
    const isWorn = layers.length > 0 || this.#prop.props.length > 0;
    // Until a material has arrived its layers are unknown, so a face is asked for in advance and
    // is there when they come.
    const isComing = [...this.#makeup, this.#prop].some((slot) => slot?.isComing);
    return {
      face: hasFace || skin !== undefined || isWorn || isComing,
      body: hasBody,
      lips: layers.some(([{ isOnLips }]) => isOnLips),
    };
  }

  /**
   * Pairs each layer with the strength of its slot. A slot at strength 0 gives none, even if it is
   * loaded for its colours.
   */
  get #layers(): readonly (readonly [MakeupLayer, strength: number])[] {
    return this.#makeup.flatMap((slot, i) => {
      const { strength = 0 } = this.#look.makeup[i] ?? {};
      return strength > 0 ? slot.layers.map((layer) => [layer, strength] as const) : [];
    });
  }

  get #hasColours(): boolean {
    const [whole] = this.#makeup;
    return whole !== undefined && !whole.colours.isIdle;
  }

  apply(picture: Picture, _matte: Matte, people: People): void {
    const { skin, clearness, face: shapes, lights, body: slimmer, legs } = this.#look;
    // Each call moves the fades on by one step, so this must happen once a picture, and also when
    // nobody is seen.
    const faces = this.#fade(people.faces);
    const body = this.#body.next(people.body);

    if (this.#look.isSteady) this.#steadyLight.apply(picture);
    if (skin) this.#skin.apply(picture, skin, faces, this.#brush);
    const layers = this.#layers;
    const hasLipstick = layers.some(([{ isOnLips }]) => isOnLips);
    for (const { id, face, share } of faces) {
      // The calls that lay a material name no face, so the brush must be told whose points count
      // before anything is painted.
      this.#brush.follow(face.points);
      // Light is taken from both sets of strengths; for a name found in both, the one from the
      // lights counts.
      this.#light(picture, face, faded({ ...shapes, ...lights }, share));
      const lips = hasLipstick ? this.#lips.masksFor(picture, id, face) : undefined;
      for (const [layer, strength] of layers)
        this.#paint(picture, face, layer, strength * share, layer.isOnLips ? lips : undefined);
      // Only adds to the net and moves no pixel yet, so the next face is still painted on an
      // unbent picture.
      shapeFace(this.#net, face, faded(shapes, share));
    }
    if (body) shapeBody(this.#net, body.value, faded(slimmer, body.share));
    // Drawn once for all faces and the body. It comes after the painting, so makeup moves along
    // with the skin below it.
    this.#net.draw(picture);
    // Stuck on after the net, which would otherwise bend the props too.
    for (const { face, share } of faces)
      for (const prop of this.#prop.props) this.#stick(picture, face, prop, share);
    // last of what knows where the person is: it moves all of him
    if (legs) {
      // Without a body the first form gives no plan, and the legs stay as they are.
      const plan =
        "strength" in legs
          ? body && longLegs(body.value, picture.height, legs.strength * body.share, legs.from)
          : stretchedSegments(legs);
      if (plan && plan.length > 1) this.#rows.draw(picture, plan);
    }
    if (this.#hasColours) this.#makeup[0]?.colours.apply(picture);
    if (clearness > 0) {
      const { y, stride, width, height } = picture;
      // Comes last and on the luma alone, so it works on the finished picture. A clearness of 0.5
      // passes 35, while the cap stays 14.
      pixels.sharpen(
        y,
        stride,
        width,
        height,
        Math.round(CLEAREST * clearness),
        MOST_CLEARER,
        room,
      );
    }
  }

  /**
   * Goes through every face that still has a fade, not only those known now. One that is missing
   * keeps its last measures while its share falls, and is dropped when nothing is left. Walking
   * over a copy lets entries be deleted on the way.
   */
  #fade(known: readonly KnownFace[]): readonly (SeenFace & { share: number })[] {
    for (const { id } of known) if (!this.#faces.has(id)) this.#faces.set(id, new Fading());
    return [...this.#faces].flatMap(([id, fading]) => {
      const found = known.find((each) => each.id === id);
      const shown = fading.next(found && measure(found.points));
      if (!shown) this.#faces.delete(id);
      return shown ? [{ id, face: shown.value, share: shown.share }] : [];
    });
  }

  #light(picture: Picture, face: Face, strengths: Strengths): void {
    const { pouch = 0, nasolabialFolds = 0, brightEyes = 0, whitenTeeth = 0 } = strengths;
    const { NoseBridge = 0, NoseAll = 0, Nasal = 0 } = strengths;
    const [luma, u, v] = targetsIn(picture);
    /** What is darker than the skin beside it becomes as light. */
    const lift = (part: "Bag" | "Fold", strength: number, besides: readonly [number, number]) => {
      const [left, right] = besides.map((point) => lightAt(picture, face, point));
      // Scaled by how much of this side of the face is seen: a strength of 0.5 with 0.8 of the
      // side in view gives 190 * 0.5 * 0.8 = 76.
      this.#brush.lay(partOfFace(`left${part}`), luma, Way.LIFT, 190 * strength * face.left, left);
      this.#brush.lay(
        partOfFace(`right${part}`),
        luma,
        Way.LIFT,
        190 * strength * face.right,
        right,
      );
    };
    if (pouch > 0) lift("Bag", pouch, [50, 280]);
    if (nasolabialFolds > 0) lift("Fold", nasolabialFolds, [205, 425]);
    if (brightEyes > 0)
      this.#brush.lay(partOfFace("eyeballs"), luma, Way.BRIGHTEN, 110 * brightEyes, 45);
    if (whitenTeeth > 0) {
      const mouth = partOfFace("mouth");
      // so little that one tooth is still told from the next
      this.#brush.lay(mouth, luma, Way.BRIGHTEN, 50 * whitenTeeth, 110);
      // The tint of teeth lies in the chroma planes, which brightening the luma leaves alone.
      this.#brush.lay(mouth, u, Way.U, 120 * whitenTeeth);
      this.#brush.lay(mouth, v, Way.V, 120 * whitenTeeth);
    }
    // The setting for the whole nose adds half of itself, and the sum is capped: 0.8 and 1 would
    // make 1.3 and count as 1.
    const bridge = Math.min(1, NoseBridge + 0.5 * NoseAll);
    if (bridge > 0) this.#brush.lay(partOfFace("bridge"), luma, Way.SHADE, 160 * bridge);
    if (Nasal > 0) this.#brush.lay(partOfFace("root"), luma, Way.SHADE, 160 * Nasal);
  }

  #paint(
    picture: Picture,
    face: Face,
    layer: MakeupLayer,
    strength: number,
    masks?: PlaneMasks,
  ): void {
    // A layer for one side is weakened as that side turns away, and left out when it is hidden;
    // one for the middle counts in full.
    const seen = { [-1]: face.left, 0: 1, 1: face.right }[layer.side];
    if (seen === 0) return;
    const [luma, u, v] = targetsIn(picture, masks);
    this.#brush.lay(layer.material, luma, Way.SHADE, 256 * strength * seen);
    // A layer of mere light or shade leaves the colour of the skin, so the chroma planes are
    // skipped.
    if (layer.isLight) return;
    this.#brush.lay(layer.material, u, Way.U, 256 * strength * seen);
    this.#brush.lay(layer.material, v, Way.V, 256 * strength * seen);
  }

  /** Held by its points, turned and sized with the face. */
  #stick(picture: Picture, { points, ux, uy, size }: Face, prop: Prop, share: number): void {
    const [[ax, ay], [bx, by]] = [placeOf(points, prop.by), placeOf(points, prop.to)];
    const [x, y] = [(ax + bx) / 2, (ay + by) / 2];
    // between two points it becomes narrow as its side of the head turns away
    const [rightX, rightY] = prop.by === prop.to ? [ux * size, uy * size] : [bx - ax, by - ay];
    const corners = [
      [-1, -1],
      [1, -1],
      [1, 1],
      [-1, 1],
    ].flatMap(([right = 0, down = 0]) => {
      // Measured in units of the vector to the right. For a prop between two points, a width of 1
      // and no offset put its edges exactly on them: half the distance to each side of the middle.
      const across = (right * prop.wide) / 2 + prop.right;
      // Runs at a right angle to the axis of the face, so the height follows the face's size even
      // where the width narrows. A height of 0.5 on a size of 200 reaches 50 up and 50 down.
      const along = ((down * prop.high) / 2 + prop.down) * size;
      return [x + across * rightX - along * uy, y + across * rightY + along * ux];
    });
    const [luma, u, v] = targetsIn(picture);
    this.#brush.stick(prop.material, corners, luma, Way.LUMA, 256 * share);
    this.#brush.stick(prop.material, corners, u, Way.U, 256 * share);
    this.#brush.stick(prop.material, corners, v, Way.V, 256 * share);
  }

  close(): void {
    for (const slot of [...this.#makeup, this.#prop]) slot?.close();
    this.#skin.free();
    this.#net.free();
    this.#rows.free();
    this.#brush.free();
    this.#lips.free();
  }
}

/** Something that is seen or not, and how much of its effect shows. */
class Fading<Value> {
  #last: Value | undefined;
  #share = 0;

  /**
   * To be called once a picture, with undefined when nothing is seen. The share goes 0.2, 0.4,
   * 0.6, 0.8, 1 and back down from wherever it stands, so a short gap causes no jump.
   */
  next(value: Value | undefined): { value: Value; share: number } | undefined {
    this.#share = clamp(this.#share + (value ? STEP : -STEP), 0, 1);
    // A new value replaces the old one at once; only its strength is softened, not its position.
    this.#last = value ?? (this.#share > 0 ? this.#last : undefined);
    return this.#last && { value: this.#last, share: this.#share };
  }
}

function faded(strengths: Strengths, share: number): Strengths {
  if (share === 1) return strengths;
  return Object.fromEntries(
    Object.entries(strengths).map(([name, strength]) => [name, strength * share]),
  );
}

function targetsIn(
  { y, u, v, stride, halfStride, width, height }: Picture,
  masks?: PlaneMasks,
): [Target, Target, Target] {
  // Both chroma planes have half the width and height, so places and sizes given for the picture
  // are halved there, and they share the smaller mask.
  const half = {
    stride: halfStride,
    width: width / 2,
    height: height / 2,
    size: 0.5,
    mask: masks?.half,
  };
  return [
    { at: y, stride, width, height, size: 1, mask: masks?.full },
    { at: u, ...half },
    { at: v, ...half },
  ];
}

/** The luma around a point of the face. */
function lightAt(
  { y: plane, stride, width, height }: Picture,
  { points }: Face,
  point: number,
): number {
  const [x, y] = placeOf(points, point).map(Math.round) as [number, number];
  let sum = 0;
  // Takes every second pixel in a square of nine, five by five, which makes the 25 samples of the
  // mean.
  for (let down = -4; down <= 4; down += 2)
    for (let right = -4; right <= 4; right += 2) {
      // A face may reach over the edge of the picture, so the nearest pixel inside is read instead
      // of one from another row or plane.
      const row = clamp(y + down, 0, height - 1);
      sum += bytes[plane + row * stride + clamp(x + right, 0, width - 1)] ?? 0;
    }
  return sum / 25;
}

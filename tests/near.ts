import { expect } from "vitest";

/** A colour within 20 of this one: pictures are encoded on their way. */
export const near = (colour: readonly number[]) =>
  colour.map((part) => expect.closeTo(part, -1.6) as number);

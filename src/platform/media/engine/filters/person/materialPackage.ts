import { ColourTable } from "#platform/media/engine/filters/colourTable.ts";
import { painter } from "#platform/media/engine/filters/person/finder/finder.ts";
import type {
  LoadedLayer,
  LoadedProp,
} from "#platform/media/engine/filters/person/finder/messages.ts";
import {
  freeMaterial,
  type Material,
  toMaterial,
} from "#platform/media/engine/filters/person/material.ts";

/** A file that cannot be read is tried again after a while: it may still be on its way. */
const AGAIN = 3000;

export interface MakeupLayer extends Omit<LoadedLayer, "painting"> {
  readonly material: Material;
}
export interface Prop extends Omit<LoadedProp, "painting"> {
  readonly material: Material;
}

/** The material package that one setting names (finder/readPackage.ts tells its form). */
export class MaterialPackage {
  readonly #onChange: () => void;
  readonly colours: ColourTable;
  layers: readonly MakeupLayer[] = [];
  props: readonly Prop[] = [];
  /** What it holds is on its way: faces can be looked for meanwhile. */
  isComing = false;
  #folder = "";
  #colourFile = "";
  #colourStrength = 0;
  #again: ReturnType<typeof setTimeout> | undefined;

  constructor(onChange: () => void) {
    this.#onChange = onChange;
    this.colours = new ColourTable(onChange, false);
  }

  /** Empty for none. What was there before stays until the new one has been read. */
  set folder(folder: string) {
    if (folder === this.#folder) return;
    this.#folder = folder;
    clearTimeout(this.#again);
    this.isComing = folder !== "";
    if (folder) this.#read(folder);
    else {
      this.#fill([], []);
      this.#colourFile = "";
      this.colourStrength = 0;
    }
  }

  #read(folder: string): void {
    painter.ask({ do: "read", folder }).then(
      ({ layers, props, colours = "" }) => {
        if (folder !== this.#folder) return;
        this.isComing = false;
        this.#colourFile = colours;
        this.colourStrength = this.#colourStrength;
        this.#fill(
          layers.map(({ painting, ...layer }) => ({ ...layer, material: toMaterial(painting) })),
          props.map(({ painting, ...prop }) => ({ ...prop, material: toMaterial(painting) })),
        );
        this.#onChange();
      },
      (error: unknown) => {
        if (folder !== this.#folder) return;
        this.isComing = false;
        console.warn("[engine] material", folder, error);
        this.#again = setTimeout(() => this.#read(folder), AGAIN);
      },
    );
  }

  /** How strongly its colour table counts, from 0 to 1. */
  set colourStrength(strength: number) {
    this.#colourStrength = strength;
    const file = this.#colourFile;
    this.colours.update({ image_path: file, clut_amount: file ? strength : 0 });
  }

  close(): void {
    this.folder = "";
    this.colours.close();
  }

  #fill(layers: readonly MakeupLayer[], props: readonly Prop[]): void {
    for (const { material } of [...this.layers, ...this.props]) freeMaterial(material);
    this.layers = layers;
    this.props = props;
  }
}

import { ComboType, PropertyType } from "#common/sources.ts";
import type { Settings } from "#platform/media/programme/programme.ts";
import type { Device } from "#platform/media/programme/running.ts";

/** What can be set on a source or filter, as editors read it. */
export interface Property<Name extends string = string> {
  readonly name: Name;
  /** What the host reads before it. */
  readonly desc: string;
  readonly property_type: PropertyType;
  readonly enable: boolean;
  /** As set now, or its default. */
  readonly value?: unknown;
  readonly min_value?: number;
  readonly max_value?: number;
  readonly step_value?: number;
  readonly combo_type?: ComboType;
  readonly combo_list?: readonly PropertyChoice[];
}

export interface PropertyChoice {
  readonly name: string;
  readonly value: unknown;
  readonly enable: boolean;
}

/** The properties with the values that are set now. */
export function withValues(properties: readonly Property[], settings: Settings): Property[] {
  return properties.map((property) => {
    const value = settings[property.name];
    return value === undefined ? property : { ...property, value };
  });
}

export function defaultsOf(properties: readonly Property[]): Settings {
  return Object.fromEntries(
    properties.flatMap(({ name, value }) => (value === undefined ? [] : [[name, value]])),
  );
}

export function free<Name extends string>(
  property_type: PropertyType,
  name: Name,
  desc: string,
  value?: unknown,
): Property<Name> {
  return { name, desc, property_type, enable: true, ...(value !== undefined && { value }) };
}

export function flag<Name extends string>(name: Name, desc: string, value = false): Property<Name> {
  return free(PropertyType.BOOL, name, desc, value);
}

export function text<Name extends string>(name: Name, desc: string, value = ""): Property<Name> {
  return free(PropertyType.TEXT, name, desc, value);
}

/** A device as a choice. Its name stands first: rules look for it, and another day gives other ids. */
export function deviceChoice({ id, name }: Device): readonly [value: string, name: string] {
  return [`${name}:${id}`, name];
}

interface Range {
  readonly value: number;
  readonly min?: number;
  readonly max: number;
  readonly step?: number;
}

export function whole<Name extends string>(name: Name, desc: string, range: Range): Property<Name> {
  return number(PropertyType.INT, name, desc, { step: 1, ...range });
}

export function fraction<Name extends string>(
  name: Name,
  desc: string,
  range: Range,
): Property<Name> {
  return number(PropertyType.FLOAT, name, desc, { step: 0.01, ...range });
}

function number<Name extends string>(
  type: PropertyType,
  name: Name,
  desc: string,
  range: Range,
): Property<Name> {
  const { value, min = 0, max, step = 1 } = range;
  return { ...free(type, name, desc, value), min_value: min, max_value: max, step_value: step };
}

export function choice<Name extends string>(
  name: Name,
  desc: string,
  value: unknown,
  choices: readonly (readonly [value: unknown, name: string])[],
  combo_type: ComboType = ComboType.OBS_COMBO_TYPE_LIST,
): Property<Name> {
  const combo_list = choices.map(([one, label]) => ({ name: label, value: one, enable: true }));
  return { ...free(PropertyType.LIST, name, desc, value), combo_type, combo_list };
}

import { isVersionInRange } from "#common/version.ts";

/**
 * What a page introduces to the host, and how it is remembered. The service publishes the guides, in
 * these words; elements are named by their attribute `data-guide-target`.
 */
export const GuideType = { popover: "popover", highlight: "highlight", tour: "tour" } as const;
export type GuideType = (typeof GuideType)[keyof typeof GuideType];

export interface GuideItem {
  /** The element that it points at. */
  dataAttributeId: string;
  type: GuideType;
  /** Of a tour's step; what is no whole number counts as 0. */
  order?: unknown;
  /** The step's elements may appear late. */
  isAsync?: boolean;
  /** The element left uncovered, when it is another one. */
  highlightDataAttributeId?: string;
  popoverConfig?: { title?: string; description?: string; actionLabel?: string; jumpLink?: string };
  tourConfig?: TourConfig;
  /** Laid over the component's own properties. */
  props?: Readonly<Record<string, unknown>>;
}

export interface TourConfig {
  title?: string;
  description?: string;
  contentData?: readonly { name: string; jumpLink: string }[];
  placement?: string;
}

export interface GuideSet {
  minVersion?: string;
  maxVersion?: string;
  data: readonly GuideItem[];
}

export interface GuideConfig {
  pageId: string;
  popoverGuides?: readonly GuideSet[];
  highlightGuides?: readonly GuideSet[];
  tourGuides?: readonly GuideSet[];
  /** Milliseconds; 0 = never. */
  autoCloseDirectGuideTimeout?: number;
}

/** What the host has seen on a page, for each kind and the generation that it belongs to. */
export type GuidePageStorage = Record<
  GuideType,
  { cachedKeys: readonly string[]; version: string }
>;

export const EMPTY_GUIDE_STORAGE: GuidePageStorage = {
  popover: { cachedKeys: [], version: "" },
  highlight: { cachedKeys: [], version: "" },
  tour: { cachedKeys: [], version: "" },
};

/** The sets that hold for one version of the program. */
export type ValidGuides = Partial<Record<GuideType, GuideSet>>;

export function findGuideConfigForVersion(
  version: string,
  sets: readonly GuideSet[] = [],
): GuideSet | undefined {
  return sets.find(
    ({ minVersion, maxVersion }) =>
      minVersion && isVersionInRange(version, { minVersion, maxVersion }),
  );
}

export function validGuides(config: GuideConfig | undefined, version: string): ValidGuides {
  const found = {
    popover: findGuideConfigForVersion(version, config?.popoverGuides),
    highlight: findGuideConfigForVersion(version, config?.highlightGuides),
    tour: findGuideConfigForVersion(version, config?.tourGuides),
  };
  return Object.fromEntries(Object.entries(found).filter(([, set]) => set));
}

/** A tour's steps as they follow each other. */
export function tourSteps(guides: ValidGuides): readonly GuideItem[] {
  const place = ({ order }: GuideItem) => (Number.isInteger(order) ? Number(order) : 0);
  return (guides.tour?.data ?? []).toSorted((a, b) => place(a) - place(b));
}

/** A new generation of guides is shown again, whatever was seen of the last one. */
export function syncGuideStorageVersions(
  storage: GuidePageStorage,
  guides: ValidGuides,
): GuidePageStorage {
  const synced = { ...storage };
  for (const type of Object.values(GuideType)) {
    const version = guides[type]?.minVersion;
    if (version && version !== storage[type].version) synced[type] = { version, cachedKeys: [] };
  }
  return synced;
}

/** The items of that kind as seen, in addition to what was. */
export function withSeen(
  storage: GuidePageStorage,
  type: GuideType,
  ids: readonly string[],
): GuidePageStorage {
  const { cachedKeys, version } = storage[type];
  return { ...storage, [type]: { version, cachedKeys: [...new Set([...cachedKeys, ...ids])] } };
}

/** Single guides that the host has not seen, as the service lists them: dots first. */
export function directGuides(guides: ValidGuides, seen: GuidePageStorage): readonly GuideItem[] {
  return (["highlight", "popover"] as const).flatMap((type) =>
    (guides[type]?.data ?? [])
      .filter(({ dataAttributeId: id }) => id && !seen[type].cachedKeys.includes(id))
      .map((guide) => ({ ...guide, type })),
  );
}

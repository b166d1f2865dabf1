import { makeAutoObservable } from "mobx";

/** A short clip that the service wants played to everybody at its time. */
export interface AtmosphereMaterial {
  uniqId: string;
  /** "-1" is for every host. */
  tag: string;
  /** Milliseconds since 1970, by the service's clock. */
  date: number;
  /** The first address counts. */
  materialLocationPC: readonly string[];
  /** Name of its downloaded file. */
  pcMD5: string;
}

/** What the service adds to the programme by its own schedule; it schedules nothing yet. */
export class MaterialStore {
  globalAtmosphereConfig: readonly AtmosphereMaterial[] = [];
  /** The one whose time has come. */
  atmosphereMaterial: AtmosphereMaterial | undefined = undefined;
  /** Product cards that are in the programme already. */
  productInfoCardHistory: readonly string[] = [];

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  async initAtmosphereMaterialInfo(_liveId: string): Promise<void> {}

  /** Adds to the schedule; an entry with a known id takes the known one's place. */
  updateAtmosphereMaterialInfo(_entries: readonly AtmosphereMaterial[]): void {}

  loopProductInfoCard(_liveId: string): void {}

  clearAtmosphereMaterial(): void {
    this.atmosphereMaterial = undefined;
  }
}

import { makeAutoObservable } from "mobx";

/** The product video that the service has mixed into the programme. */
export class TimepointStore {
  /** Its source's name. */
  curVideoName = "";
  curItemId = "";
  curVideoUrl = "";
  curMaterialId = "";

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true });
  }

  /** All at once: who follows it shows the film as soon as its address is here. */
  take(itemId: string, videoUrl: string, materialId: string): void {
    this.curVideoName = "";
    this.curItemId = itemId;
    this.curVideoUrl = videoUrl;
    this.curMaterialId = materialId;
  }

  reset(): void {
    this.curVideoName = "";
    this.curItemId = "";
    this.curVideoUrl = "";
    this.curMaterialId = "";
  }

  isNeedShowTimepointVideo(): boolean {
    return Boolean(this.curItemId && this.curVideoName && this.curVideoUrl);
  }
}

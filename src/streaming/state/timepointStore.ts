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

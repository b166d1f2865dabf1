import { makeAutoObservable } from "mobx";

/** A product of which the service wants to see that the host shows it, and what it has of it by now. */
export interface ShownProduct {
  readonly liveId: string;
  /** Addresses of the product's own pictures. */
  readonly itemPic: readonly string[];
}

/** What the host is talking about, and the service's film of it in the programme. */
export class TimepointStore {
  /** The film's source. */
  curVideoName = "";
  curItemId = "";
  curVideoUrl = "";
  curMaterialId = "";
  /** How long he has been talking; -1 while the service records nothing. */
  timepointSeconds = -1;
  suspendingTimemovingInfo: ShownProduct | undefined = undefined;

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  /** All at once: who follows it shows the film as soon as its address is here. */
  take(itemId: string, videoUrl: string, materialId: string): void {
    this.curVideoName = "";
    this.curItemId = itemId;
    this.curVideoUrl = videoUrl;
    this.curMaterialId = materialId;
  }

  setTimepointSeconds(seconds: number): void {
    this.timepointSeconds = seconds;
  }

  setSuspendingTimemovingInfo(product: ShownProduct): void {
    this.suspendingTimemovingInfo = product;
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

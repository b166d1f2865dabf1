import { makeAutoObservable } from "mobx";

/** What the source list shows beside the sources themselves. */
export class DirectorStore {
  /** Ids of the groups that are shown open. */
  openList: readonly string[] = [];
  /** Its menu is open: the preview takes no mouse. */
  stopBoxEvent = false;

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  setStopBoxEvent(isStopped: boolean): void {
    this.stopBoxEvent = isStopped;
  }

  /** Without a wish it is turned round. */
  setOpenList(id: string, open?: boolean): void {
    const others = this.openList.filter((each) => each !== id);
    const wish = open ?? others.length === this.openList.length;
    this.openList = wish ? [...others, id] : others;
  }
}

/** The window has one. */
export const directorStore = new DirectorStore();

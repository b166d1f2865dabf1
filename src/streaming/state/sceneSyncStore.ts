import { makeAutoObservable } from "mobx";

/** Scenes kept at the service; none is ever on its way yet. */
export class SceneSyncStore {
  /** Scenes are being taken over: the window waits. */
  synchronLoading = false;
  /** The dialog in which they are fetched and kept. */
  synchronDialogVisible = false;

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  checkIsdownLoadScene(): boolean {
    return false;
  }

  changeSynchronDialog(visible: boolean): void {
    this.synchronDialogVisible = visible;
  }
}

/** The window has one. */
export const sceneSyncStore = new SceneSyncStore();

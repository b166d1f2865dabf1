import { makeAutoObservable } from "mobx";

/** What the camera's beauty panel shows, by the remote configuration of its filter. */
export class ConfigHandleStore {
  ZDVPyxoFilterModules: Readonly<Record<string, unknown>> = {};
  sortCameraTabs: readonly string[] = [];
  /** Beauty. */
  meiyanInitConfig: Readonly<Record<string, unknown>> = {};
  /** Body shaping. */
  meitiInitConfig: Readonly<Record<string, unknown>> = {};
  /** Make-up. */
  meizhuangConfig: Readonly<Record<string, unknown>> = {};
  /** Filters. */
  lvjingConfig: Readonly<Record<string, unknown>> = {};

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }
}

/** What others want done at certain moments of an object's life. Only "preDestory" is ever called. */
type LifeCycleHook = (owner: unknown) => void;

export class LifeCycleHookBase {
  readonly lifeCycleHookMap = new Map<string, LifeCycleHook[]>([
    ["init", []],
    ["preDestory", []],
  ]);

  getLifeCycleHook(name: string): LifeCycleHook[] | undefined {
    return this.lifeCycleHookMap.get(name);
  }

  setLifeCycleHook(name: string, hook: LifeCycleHook): void {
    this.lifeCycleHookMap.get(name)?.push(hook);
  }

  removeLifeCycleHook(name: string, hook: LifeCycleHook): void {
    const hooks = this.lifeCycleHookMap.get(name);
    const index = hooks?.indexOf(hook) ?? -1;
    if (index >= 0) hooks?.splice(index, 1);
  }
}

/** What others want done at certain moments of an object's life. Only "preDestory" is ever called. */
type LifeCycleHook<Owner> = (owner: Owner) => void;

export class LifeCycleHookBase<Owner> {
  readonly lifeCycleHookMap = new Map<string, LifeCycleHook<Owner>[]>([
    ["init", []],
    ["preDestory", []],
  ]);

  getLifeCycleHook(name: string): LifeCycleHook<Owner>[] | undefined {
    return this.lifeCycleHookMap.get(name);
  }

  setLifeCycleHook(name: string, hook: LifeCycleHook<Owner>): void {
    this.lifeCycleHookMap.get(name)?.push(hook);
  }

  removeLifeCycleHook(name: string, hook: LifeCycleHook<Owner>): void {
    const hooks = this.lifeCycleHookMap.get(name);
    const index = hooks?.indexOf(hook) ?? -1;
    if (index >= 0) hooks?.splice(index, 1);
  }
}

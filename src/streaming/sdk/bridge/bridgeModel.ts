/**
 * The base of a model whose bridge carries some of its operations out as they are: a method for each name of the
 * table, by the bridge's own name of it. `Also` is what the model is beside that.
 */
export function bridgeModel<Bridge extends object>() {
  return <const Names extends Readonly<Record<string, keyof Bridge>>, Other extends object>(
    names: Names,
    Also?: abstract new () => Other,
  ) => {
    abstract class WithBridge extends ((Also ?? Object) as abstract new () => object) {
      abstract readonly bridge: Bridge;
    }
    for (const [name, operation] of Object.entries(names)) {
      Object.defineProperty(WithBridge.prototype, name, {
        value(this: WithBridge, ...args: unknown[]): unknown {
          const { bridge } = this;
          return Reflect.apply(bridge[operation] as (...given: unknown[]) => unknown, bridge, args);
        },
        writable: true,
        configurable: true,
      });
    }
    return WithBridge as abstract new () => WithBridge &
      Other & { [Name in keyof Names]: Bridge[Names[Name]] };
  };
}

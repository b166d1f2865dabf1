import type { NativeCallbackType } from "#common/nativeCallbackType.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import {
  type Callback,
  callbackRegistry,
  type CallbackOptions,
} from "#streaming/sdk/bridge/callbackRegistry.ts";

/** The window's way to one of the engine's objects. While there is none, every operation does nothing. */
export class NativeBridge<Native extends object> {
  nativeIns: Native | undefined;
  readonly noBinding = true;

  constructor(native?: Native) {
    this.nativeIns = native;
  }
}

// oxlint-disable-next-line typescript/no-explicit-any -- stands for operations of every kind
type Operation = (...args: any[]) => unknown;
type OperationName<Native> = {
  [Name in keyof Native]: Native[Name] extends Operation ? Name : never;
}[keyof Native] &
  string;

/** An object of the engine is passed as its bridge. */
type Passed<Argument> = Argument extends object
  ? Argument | { readonly nativeIns: Argument | undefined }
  : Argument;

type Forwarded<Native, Name extends keyof Native> = {
  [Key in Name]: Native[Key] extends (...args: infer Args) => infer Result
    ? (...args: { [Index in keyof Args]: Passed<Args[Index]> }) => Result | undefined
    : never;
};

type Unavailable<Name extends string> = Record<Name, (...args: unknown[]) => undefined>;
type Registering<Name extends string> = Record<
  Name,
  (callback: Callback, options?: CallbackOptions) => void
>;

interface OperationTable<
  Native,
  Name extends OperationName<Native>,
  Registered extends string,
  Absent extends string,
> {
  /** Called on the native object under the same name, with the same arguments. */
  readonly forward: readonly Name[];
  /** Take a function, and the type under which it is called back. */
  readonly callbacks?: Readonly<Record<Registered, NativeCallbackType>>;
  /** Callbacks whose JSON text the function gets parsed, if there is anything in it. */
  readonly parsed?: readonly NoInfer<Registered>[];
  /** Callers know them, but the engine has nothing to do for them. */
  readonly absent?: readonly Absent[];
}

/** A bridge with an operation for each name of the table. Callbacks belong to `ownerOf` the bridge. */
export function bridgeOver<Native extends object>() {
  return <
    const Name extends OperationName<Native>,
    const Registered extends string = never,
    const Absent extends string = never,
  >(
    {
      forward,
      callbacks,
      parsed = [],
      absent = [],
    }: OperationTable<Native, Name, Registered, Absent>,
    ownerOf: (bridge: NativeBridge<Native>) => string = () => "",
  ) => {
    class TableBridge extends NativeBridge<Native> {}
    const define = (name: string, operation: Operation) =>
      Object.defineProperty(TableBridge.prototype, name, {
        value: operation,
        writable: true,
        configurable: true,
      });

    for (const name of [...forward, ...absent]) {
      define(name, function forwardCall(this: NativeBridge<Native>, ...args: unknown[]) {
        return callNative(this.nativeIns, name, args);
      });
    }
    for (const [name, type] of Object.entries<NativeCallbackType>(callbacks ?? {})) {
      define(
        name,
        function register(
          this: NativeBridge<Native>,
          callback: Callback,
          options: CallbackOptions = {},
        ) {
          const key = callbackRegistry.generateKey(options.key, type, ownerOf(this));
          const heard = parsed.some((one) => one === name) ? withParsed(callback) : callback;
          callbackRegistry.registerCallback(heard, { ...options, key });
          callNative(this.nativeIns, name, [callback, key]);
        },
      );
    }
    return TableBridge as unknown as new (
      native?: Native,
    ) => NativeBridge<Native> &
      Forwarded<Native, Name> &
      Registering<Registered> &
      Unavailable<Absent>;
  };
}

function withParsed(callback: Callback): Callback {
  return (text: string) => {
    const payload = safeJsonParse(text);
    if (payload !== undefined) callback(payload);
  };
}

function callNative(native: object | undefined, name: string, args: readonly unknown[]): unknown {
  const operation: unknown = native && Reflect.get(native, name);
  return typeof operation === "function"
    ? Reflect.apply(operation, native, args.map(nativeOf))
    : undefined;
}

function nativeOf(argument: unknown): unknown {
  return argument instanceof NativeBridge ? argument.nativeIns : argument;
}

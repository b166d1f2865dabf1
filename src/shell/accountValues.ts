import { keysOf, storeNames, type StoreName } from "#common/storedValues.ts";
import type { OpenStoreFile, StoreOperation } from "#common/storeFile.ts";
import { StoreKey } from "#common/storeKey.ts";
import { fieldsOf, textOf } from "#common/text.ts";

/** Whose values lie in a store file; in the same file, so that it is never wrong about them. */
const OWNER = "values-of";

/**
 * What belongs to an account is put aside as soon as another one signs in, or he signs out, and lies there
 * again when he comes back. `aside` opens a file of its own for each account, which no page sees. `onLeave` may
 * still write down what he has to find then.
 */
export function keepAccountsApart(
  open: OpenStoreFile,
  aside: OpenStoreFile,
  onLeave: (account: string) => void,
): void {
  const config = open("config");
  let last: string | undefined;
  const follow = () => {
    const account = textOf(config.read()[StoreKey.LOGIN_ID]);
    if (account === last) return;
    const before = last;
    last = account;
    if (before) onLeave(before);
    for (const name of storeNames) layOut(name, account);
  };

  function layOut(name: StoreName, account: string): void {
    const keys = keysOf(name, { of: "account", lives: "good" });
    const forgotten = keysOf(name, { of: "account", lives: "run" });
    const file = open(name);
    const content = file.read();
    if (keys.length + forgotten.length === 0 || content[OWNER] === account) return;
    // before accounts were kept apart, all was of the one that signed in last
    const before = textOf(content[OWNER] ?? (account || config.read()[StoreKey.LOGIN_LAST_ID]));
    const found = keys.filter((key) => Object.hasOwn(content, key));
    if (before) {
      const value = Object.fromEntries(found.map((key) => [key, content[key]]));
      aside(fileOf(before)).change([{ kind: "set", path: [name], value }]);
    }
    const own = account ? fieldsOf(aside(fileOf(account)).read()[name]) : {};
    file.change([
      ...[...found, ...forgotten].map((key): StoreOperation => ({ kind: "delete", path: [key] })),
      ...Object.entries(own).map(([key, value]): StoreOperation => ({
        kind: "set",
        path: [key],
        value,
      })),
      { kind: "set", path: [OWNER], value: account },
    ]);
  }

  follow();
  config.watch(follow);
}

/** The account's name is the service's word, and a store's has letters and figures only. */
const fileOf = (account: string) =>
  account.replaceAll(/[^\da-z]/giu, (sign) => `_${sign.codePointAt(0)!.toString(16)}_`);

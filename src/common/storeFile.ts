/**
 * What a store file holds and how it changes. Main owns the files and applies each list of
 * operations in order; every page holds a mirror and applies the same lists.
 */

export type StoreContent = Record<string, unknown>;

export type StoreOperation =
  /** A path names a member in nested objects; one element names a top-level member, dots included. */
  | { kind: "set"; path: readonly string[]; value: unknown }
  | { kind: "delete"; path: readonly string[] }
  | { kind: "replace"; content: StoreContent };

/** One store file as a process sees it. */
export interface StoreFile {
  /** The content as it is now, never older than the last message received. Read only. */
  read(): StoreContent;
  /** All operations together: one write of the file, one notice to those who watch. */
  change(operations: readonly StoreOperation[]): void;
  /** Told after every change, whichever process made it. Returns what ends the watch. */
  watch(listener: (after: StoreContent, before: StoreContent) => void): () => void;
}

/** Opens the file of that name; default members that the file lacks are added to it. */
export type OpenStoreFile = (name: string, defaults?: StoreContent) => StoreFile;

/** The content after the operations; what did not change is shared with the old content. */
export function applyOperations(
  content: StoreContent,
  operations: readonly StoreOperation[],
): StoreContent {
  let result = content;
  for (const operation of operations) {
    if (operation.kind === "replace") result = operation.content;
    else if (operation.kind === "set") result = withMember(result, operation.path, operation.value);
    else result = withoutMember(result, operation.path);
  }
  return result;
}

function withMember(content: StoreContent, path: readonly string[], value: unknown): StoreContent {
  const [name, ...rest] = path;
  if (name === undefined) return content;
  const copy = copyOf(content);
  const inner = Object.hasOwn(content, name) ? content[name] : undefined;
  define(
    copy,
    name,
    rest.length === 0 ? value : withMember(isObject(inner) ? inner : {}, rest, value),
  );
  return copy;
}

function withoutMember(content: StoreContent, path: readonly string[]): StoreContent {
  const [name, ...rest] = path;
  if (name === undefined || !Object.hasOwn(content, name)) return content;
  const copy = copyOf(content);
  const inner = content[name];
  if (rest.length === 0) delete copy[name];
  else if (isObject(inner)) define(copy, name, withoutMember(inner, rest));
  return copy;
}

function copyOf(content: StoreContent): StoreContent {
  return Array.isArray(content) ? ([...content] as unknown as StoreContent) : { ...content };
}

/** Plain assignment would take "__proto__" for the prototype. */
function define(target: StoreContent, name: string, value: unknown): void {
  Object.defineProperty(target, name, {
    value,
    writable: true,
    enumerable: true,
    configurable: true,
  });
}

function isObject(value: unknown): value is StoreContent {
  return typeof value === "object" && value !== null;
}

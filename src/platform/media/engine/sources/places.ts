/** Places in a list of pictures or films that are shown one after the other. */
type Files = readonly string[];

/**
 * So many places further on. Before the first comes the first again, and after the last nothing, unless the
 * list begins anew.
 */
export function placeFurther(
  files: Files,
  from: number,
  by: number,
  loops: boolean,
): number | undefined {
  const place = from + by;
  if (files[place] !== undefined) return place;
  if (files.length === 0) return undefined;
  if (loops) return (place + files.length) % files.length;
  return by < 0 ? 0 : undefined;
}

/** Where the file that is shown stands once the host has changed the list; nothing when it is gone. */
export function placeOfSame(files: Files, before: Files, place: number): number | undefined {
  const shown = before[place];
  if (shown === undefined) return undefined;
  const found = files[place] === shown ? place : files.indexOf(shown);
  return found < 0 ? undefined : found;
}

const PLAIN = "新场景";

/** The next free name of a new scene: one above the highest number that is in use. */
export function nextSceneName(names: readonly string[]): string {
  const tails = names.flatMap((name) => {
    const place = name.indexOf(PLAIN);
    return place < 0 ? [] : [Number.parseInt(name.slice(place + PLAIN.length), 10) || 0];
  });
  return tails.length === 0 ? PLAIN : `${PLAIN}${Math.max(...tails) + 1}`;
}

/** A copy counts on from the name that it was made of: "讲解", "讲解2", "讲解3". */
export function nameOfCopy(name: string, names: readonly string[]): string {
  const [, stem = name, number = "1"] = /^(.*\D)(\d{1,3})$/.exec(name) ?? [];
  let next = Number(number) + 1;
  while (names.includes(stem + next)) next++;
  return stem + next;
}

/** Which tips the host sees when there are more than he can read. */

export interface ListedToast {
  readonly key: string;
  readonly order: number;
}

const MOST = 3;

/** What stays listed beside a new toast; nothing when it has to give way to those that are there. */
export function makeRoom(
  listed: readonly ListedToast[],
  order: number,
): readonly ListedToast[] | undefined {
  if (listed.length < MOST) return listed;
  const lower = listed.find((toast) => toast.order < order);
  return lower && listed.filter((toast) => toast !== lower);
}

/**
 * What a host is told of while he streams. News on one of these takes the place of all that was said on it
 * before, whoever said it, so that no old bad news stands beside the good.
 */
export const Matter = {
  /** Whether viewers have his picture: the push, its line, the processes that send it. */
  ON_AIR: "on-air",
  /** Whether this computer keeps up. */
  MACHINE: "machine",
  /** Whether they hear him. */
  VOICE: "voice",
} as const;
export type Matter = (typeof Matter)[keyof typeof Matter];

import { settings } from "#common/settings.ts";

/** A user's picture; only the avatar service knows it, whatever others say of him. */
export function avatarAddress(userId: string): string {
  const query = new URLSearchParams({ userId, width: "128", height: "128", type: "sns" });
  return `${settings.avatarAddress}/avatar/getAvatar.do?${query.toString()}`;
}

import { call } from "#gateway/protocol/call.ts";

/** Interactive games. */
export const liveGameCalls = {
  addGameInstall: call<
    { deviceId: string; gameId: string; status: unknown; path: string } & Record<string, unknown>
  >("vgate.orvessa.live.game.install.add", "1.0", { needs: ["deviceId", "gameId"] }),
  /** The caller starts its heartbeat anew when either field has changed. */
  gameTokenHeartbeat: call<{ token: string }, { token?: string; heartbeatInterval?: number }>(
    "vgate.orvessa.live.game.token.heartbeat",
    "1.0",
    { needs: ["token"] },
  ),
};

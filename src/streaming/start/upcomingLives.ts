import { LiveRoomStatus } from "#common/live.ts";

interface ListedLive {
  roomStatus: LiveRoomStatus;
  /** Milliseconds since 1970. */
  appointmentTime?: number | string;
}

const LATEST_START = 600_000;

/** Lives that can still begin: a planned one waits ten minutes for its host. `now` is the service's. */
export const upcomingLives = <Live extends ListedLive>(lives: readonly Live[], now: number) =>
  lives.filter(
    ({ roomStatus, appointmentTime }) =>
      roomStatus !== LiveRoomStatus.OUTDATED &&
      !(roomStatus === LiveRoomStatus.READY && Number(appointmentTime) + LATEST_START <= now),
  );

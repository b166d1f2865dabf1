import type { Socket } from "node:net";

/** Bits a second: a third of what a live needs. */
const SPEED = 500_000;

/** What comes over this connection takes, while the ingest is slow, the time that it takes on a weak line. */
export function canBeSlow(socket: Socket, mood: () => string): void {
  const readers = socket.listeners("data") as ((data: Buffer) => void)[];
  socket.removeAllListeners("data");
  const hand = (data: Buffer) => {
    for (const read of readers) read(data);
  };
  socket.on("data", (data: Buffer) => {
    if (mood() !== "slow") {
      hand(data);
      return;
    }
    socket.pause();
    setTimeout(
      () => {
        if (socket.destroyed) return;
        hand(data);
        if (mood() !== "silent") socket.resume();
      },
      (8000 * data.length) / SPEED,
    );
  });
}

import type { Socket } from "node:net";

/** Bits a second: a third of what a live needs. */
const SPEED = 500_000;

/** What comes over this connection takes, while the ingest is slow, the time that it takes on a weak line. */
export function canBeSlow(socket: Socket, mood: () => string): void {
  const readers = socket.listeners("data") as ((data: Buffer) => void)[];
  socket.removeAllListeners("data");
  /** On their way; what comes later never overtakes them, also when the line is fast again. */
  let waiting: Buffer[] = [];
  const hand = () => {
    const all = Buffer.concat(waiting);
    waiting = [];
    if (!socket.destroyed) for (const read of readers) read(all);
  };
  socket.on("data", (data: Buffer) => {
    waiting.push(data);
    if (waiting.length > 1) return;
    if (mood() !== "slow") {
      hand();
      return;
    }
    socket.pause();
    setTimeout(
      () => {
        hand();
        if (mood() !== "silent") socket.resume();
      },
      (8000 * data.length) / SPEED,
    );
  });
}

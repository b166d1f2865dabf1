import { execFile } from "node:child_process";
import { once } from "node:events";
import { createConnection, type Socket } from "node:net";
import { networkInterfaces } from "node:os";
import { promisify } from "node:util";

/** The way to a server, as it was measured. */
export interface LineFigures {
  readonly isReached: boolean;
  /** Milliseconds there and back. */
  readonly delay?: number;
  /** Bits a second that go through; absent: more than can be measured with so little. */
  readonly speed?: number | undefined;
  /** Share of what was sent that had to be sent again. */
  readonly loss?: number | undefined;
  /** It leads through a tunnel. */
  readonly isTunnel?: boolean;
}

const TRIES = 3;
const PATIENCE = 5000;
/** The handshake of RTMP: a byte and 1536 more, answered by as much and an echo. */
const GREETING = 1536;
/** Servers close a connection that sends much more before it names its stream. */
const LOAD = 60_000;
/** A connection begins with so many bytes at once and doubles them with every answer. */
const FIRST_BYTES = 14_600;
/** A busy machine needs this to answer, however fast its line is. */
const MEASURABLE = 50;

/**
 * Measures the way to an ingest without pushing anything: a connection, the greeting, and a request that
 * is padded with what no server reads.
 */
export async function probeLine(address: string): Promise<LineFigures> {
  const url = new URL(address);
  const place = { host: url.hostname.replace(/^\[|\]$/g, ""), port: Number(url.port) || 1935 };
  const hasGreeting = url.protocol === "rtmp:";
  const delays: number[] = [];
  const loads: Load[] = [];
  for (let count = 0; count < TRIES; count++) {
    const begun = performance.now();
    const socket = createConnection(place);
    socket.on("error", () => {}); // the wait for it fails
    try {
      await inTime(socket, once(socket, "connect"));
      delays.push(performance.now() - begun);
      if (!hasGreeting) continue;
      const load = await inTime(socket, measureLoad(socket, address));
      loads.push(load);
      if (load.time < MEASURABLE) break; // the best counts
    } catch {
      if (loads.length === 0) return { isReached: false };
    } finally {
      socket.destroy();
    }
  }
  const delay = Math.min(...delays);
  const best = loads.toSorted((one, other) => one.time - other.time)[0];
  return {
    isReached: true,
    delay,
    speed: best && speedOf(best.time, delay),
    loss: best?.loss,
    isTunnel: loads.some(({ isTunnel }) => isTunnel),
  };
}

/** Without the answers that a new connection waits for before it sends at full speed. */
function speedOf(time: number, delay: number): number | undefined {
  const waits = Math.ceil(Math.log2(LOAD / FIRST_BYTES + 1)) * delay;
  const sending = time - waits;
  return sending > MEASURABLE ? (8000 * LOAD) / sending : undefined;
}

interface Load {
  /** Milliseconds until the server had everything. */
  readonly time: number;
  readonly loss: number | undefined;
  readonly isTunnel: boolean;
}

async function measureLoad(socket: Socket, address: string): Promise<Load> {
  let received = 0;
  let awaited = { bytes: 0, come: () => {} };
  socket.on("data", (data) => {
    received += data.length;
    if (received >= awaited.bytes) awaited.come();
  });
  const until = (bytes: number) =>
    new Promise<void>((come) => {
      awaited = { bytes, come };
      if (received >= bytes) come();
    });
  const greeting = Buffer.alloc(1 + GREETING, 1);
  greeting[0] = 3;
  greeting.fill(0, 1, 9);
  socket.write(greeting);
  await until(1 + 2 * GREETING);
  socket.write(Buffer.alloc(GREETING, 1));
  const begun = performance.now();
  socket.write(paddedRequest(address));
  await until(received + 1);
  const time = performance.now() - begun;
  return { time, loss: await lossOf(socket), isTunnel: isTunnelled(socket) };
}

/** "connect" to the address's application, in one chunk, with fields that only fill it. */
function paddedRequest(address: string): Buffer {
  const { pathname, host } = new URL(address);
  const app = pathname.split("/")[1] ?? "";
  const text = (value: string) => {
    const bytes = Buffer.from(value);
    return Buffer.concat([sized(2, bytes.length), bytes]);
  };
  const field = (name: string, value: string) =>
    Buffer.concat([text(name), Buffer.of(2), text(value)]);
  const message = Buffer.concat([
    Buffer.of(2),
    text("connect"),
    Buffer.from([0, 0x3f, 0xf0, 0, 0, 0, 0, 0, 0]), // 1
    Buffer.of(3),
    field("app", app),
    field("tcUrl", `rtmp://${host}/${app}`),
    field("swfUrl", "x".repeat(LOAD / 2)),
    field("pageUrl", "x".repeat(LOAD / 2)),
    Buffer.from([0, 0, 9]),
  ]);
  const head = (channel: number, length: number, kind: number) =>
    Buffer.concat([Buffer.of(channel, 0, 0, 0), sized(3, length), Buffer.of(kind, 0, 0, 0, 0)]);
  const chunkSize = Buffer.concat([head(2, 4, 1), sized(4, 2 * LOAD)]);
  return Buffer.concat([chunkSize, head(3, message.length, 20), message]);
}

function sized(bytes: number, value: number): Buffer {
  const buffer = Buffer.alloc(bytes);
  buffer.writeUIntBE(value, 0, bytes);
  return buffer;
}

/** As the kernel has counted on this connection. */
async function lossOf({ localPort }: Socket): Promise<number | undefined> {
  try {
    const { stdout } = await promisify(execFile)("ss", ["-tinH", `sport = :${localPort}`]);
    const sent = Number(/\bdata_segs_out:(\d+)/.exec(stdout)?.[1] ?? 0);
    const again = Number(/\bretrans:\d+\/(\d+)/.exec(stdout)?.[1] ?? 0);
    return sent > 0 ? again / sent : undefined;
  } catch {
    return undefined; // not on this machine
  }
}

function isTunnelled({ localAddress }: Socket): boolean {
  const [name = ""] =
    Object.entries(networkInterfaces()).find(([, addresses]) =>
      addresses?.some(({ address }) => address === localAddress),
    ) ?? [];
  return /^(tun|tap|ppp|wg|utun)/.test(name);
}

async function inTime<Value>(socket: Socket, wanted: Promise<Value>): Promise<Value> {
  const ended = new AbortController();
  const late = setTimeout(() => socket.destroy(), PATIENCE);
  try {
    const closed = once(socket, "close", { signal: ended.signal }).then(() => {
      throw new Error("the connection has ended");
    });
    return await Promise.race([wanted, closed]);
  } finally {
    clearTimeout(late);
    ended.abort();
  }
}

import { type ChildProcess, execFile, spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync } from "node:fs";
import { rm } from "node:fs/promises";
import { createServer } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { promisify } from "node:util";

import { sessionBus, type MessageBus } from "@homebridge/dbus-native";
import { vi } from "vitest";

import { end } from "./display.ts";

/** What a service on the bus needs of the package beyond what its types tell. */
declare module "@homebridge/dbus-native" {
  interface Description {
    readonly name: string;
    readonly methods: Readonly<Record<string, readonly string[]>>;
    readonly properties: Readonly<Record<string, string>>;
  }

  export interface MessageBus {
    serial: number;
    requestName(name: string, flags: number, reply: (error: Error | null) => void): void;
    exportInterface(service: object, path: string, description: Description): void;
  }
  export interface BusConnection {
    message(message: object): void;
  }
}

/** What a program has asked the host for, as the portal's chooser would say it to him. */
export interface Question {
  readonly wants: "screen" | "window";
  /** Nothing that was chosen before: he has to answer. */
  readonly isNew: boolean;
}

/**
 * What a Wayland desktop is to a program that shares its host's screen: a message bus with a portal on it, which hands
 * out a picture of one colour over PipeWire. Its windows are those of a display beside it.
 */
export interface TestDesktop {
  /** As its session gives it to every program. */
  readonly environment: NodeJS.ProcessEnv;
  /** Since somebody has taken them out. */
  readonly questions: Question[];
  /** How the host answers from now on. */
  answer: "shares" | "refuses";
  /** Programs that have tried to show windows over Wayland. */
  readonly windowsOverWayland: number;
  /** He ends what he shares, in the desktop's bar. */
  stopSharing(): void;
  stop(): Promise<void>;
}

const PORTAL = "org.freedesktop.portal.Desktop";
const PATH = "/org/freedesktop/portal/desktop";
const CAST = "org.freedesktop.portal.ScreenCast";
const NODE = "test-screen";
const KEPT = "kept";
const [SIGNAL, SCREEN, WINDOW] = [4, 1, 2];

/** `colour`: of the screen, as `0xrrggbb`. */
export async function openWaylandDesktop(colour: number): Promise<TestDesktop> {
  const folder = mkdtempSync(join(tmpdir(), "desktop-"));
  const address = `unix:path=${join(folder, "bus")}`;
  const environment = {
    XDG_RUNTIME_DIR: folder,
    XDG_SESSION_TYPE: "wayland",
    WAYLAND_DISPLAY: "wayland-0",
    DBUS_SESSION_BUS_ADDRESS: address,
  };
  const env = { ...process.env, ...environment };
  const children: ChildProcess[] = [];
  const start = (program: string, ...options: string[]) => {
    children.push(spawn(program, options, { stdio: "ignore", env }));
  };
  let windowsOverWayland = 0;
  const compositor = createServer((socket) => {
    windowsOverWayland++;
    socket.destroy();
  });
  await once(compositor.listen(join(folder, "wayland-0")), "listening");

  start("dbus-daemon", "--session", "--nofork", `--address=${address}`);
  start("pipewire");
  // the part for headsets would take it down where nobody has logged in
  for (const part of ["main", "policy"]) start("wireplumber", "-c", `${part}.conf`);
  const picture = `videotestsrc is-live=true pattern=solid-color foreground-color=${0xff000000 + colour}`;
  const form = "video/x-raw,format=BGRx,width=1280,height=720,framerate=30/1";
  // a screen has no rate: it gives a picture when something has changed
  const free = "capssetter caps=video/x-raw,framerate=0/1";
  const sink = `pipewiresink mode=provide stream-properties=p,node.name=${NODE},media.class=Video/Source`;
  const showPicture = `${picture} ! ${form} ! ${free} ! ${sink}`.split(" ");
  const findNode = async () => {
    const { stdout } = await promisify(execFile)("pw-cli", ["ls", "Node"], { env });
    const [, id] = new RegExp(`id (\\d+),(?:(?!\\tid )[^])*"${NODE}"`).exec(stdout) ?? [];
    if (!id) throw new Error("no picture yet");
    return Number(id);
  };
  await vi.waitFor(() => promisify(execFile)("pw-cli", ["ls", "Node"], { env }), 60_000);
  start("gst-launch-1.0", ...showPicture);
  const node = await vi.waitFor(findNode, 60_000);

  const bus = sessionBus({ busAddress: address });
  const questions: Question[] = [];
  const desktop = {
    environment,
    questions,
    answer: "shares" as TestDesktop["answer"],
    get windowsOverWayland() {
      return windowsOverWayland;
    },
    stopSharing() {
      for (const [path, destination] of sessions)
        signal(bus, { path, destination, interface: "Session", member: "Closed" }, "", []);
      sessions.clear();
    },
    async stop() {
      bus.connection.stream.destroy();
      compositor.close();
      for (const child of children.toReversed()) await end(child);
      await rm(folder, { recursive: true, force: true, maxRetries: 10, retryDelay: 200 });
    },
  };
  /** With who has opened them. */
  const sessions = new Map<string, string>();

  const callerIn = (path: string, { sender }: Message, options: Options) =>
    `${PATH}/${path}/${sender.slice(1).replaceAll(".", "_")}/${textOf(options, path === "request" ? "handle_token" : "session_handle_token")}`;
  const respond = (message: Message, options: Options, code: number, results: unknown[]) => {
    const path = callerIn("request", message, options);
    const about = { path, destination: message.sender, interface: "Request", member: "Response" };
    setTimeout(() => signal(bus, about, "ua{sv}", [code, results]), 20);
    return path;
  };
  const answers: Record<string, (...call: never[]) => string> = {
    CreateSession(options: Options, message: Message) {
      const session = callerIn("session", message, options);
      sessions.set(session, message.sender);
      return respond(message, options, 0, [["session_handle", ["s", session]]]);
    },
    SelectSources(_: string, options: Options, message: Message) {
      const wants = valueOf(options, "types") === WINDOW ? "window" : "screen";
      questions.push({ wants, isNew: textOf(options, "restore_token") !== KEPT });
      return respond(message, options, 0, []);
    },
    Start(_: string, _parent: string, options: Options, message: Message) {
      if (desktop.answer === "refuses") return respond(message, options, 1, []);
      const streams = ["a(ua{sv})", [[node, [["source_type", ["u", SCREEN]]]]]];
      const kept = ["restore_token", ["s", KEPT]];
      return respond(message, options, 0, [["streams", streams], kept]);
    },
  };
  const methods = Object.fromEntries(Object.keys(answers).map((name) => [name, ["", "o"]]));
  const properties = { version: 4, AvailableSourceTypes: SCREEN + WINDOW, AvailableCursorModes: 3 };
  const types = Object.fromEntries(Object.keys(properties).map((name) => [name, "u"]));
  const portal = { name: CAST, methods, properties: types };
  bus.exportInterface({ ...answers, ...properties }, PATH, portal);
  await promisify(bus.requestName.bind(bus))(PORTAL, 0);
  return desktop;
}

interface Message {
  readonly sender: string;
}
type Options = readonly (readonly [name: string, value: readonly [type: unknown, [unknown]]])[];

const valueOf = (options: Options, wanted: string) =>
  options.find(([name]) => name === wanted)?.[1][1][0];
const textOf = (options: Options, wanted: string) => String(valueOf(options, wanted));

function signal(
  bus: MessageBus,
  about: { path: string; destination: string; interface: string; member: string },
  signature: string,
  body: unknown[],
): void {
  const message = { ...about, interface: `org.freedesktop.portal.${about.interface}` };
  bus.connection.message({
    type: SIGNAL,
    serial: bus.serial++,
    ...message,
    ...(signature && { signature, body }),
  });
}

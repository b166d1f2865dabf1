import { renameSync } from "node:fs";
import { join, resolve } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";

import { SourceType } from "#common/sources.ts";
import { StopStreamReason } from "#common/stream.ts";
import { StreamingState } from "#common/streamState.ts";
import { LoginCookie } from "#gateway/protocol/cookies.ts";
import type { DesktopWindow } from "#platform/desktop/main/contract.ts";
import { startMedia } from "#platform/media/main/media.ts";
import type { Command } from "#platform/media/programme/commands.ts";
import { MediaChannel, type MediaOperations } from "#platform/media/protocol.ts";
import { processMark } from "#platform/system/processMark.ts";

import { assemblyScript } from "../../scripts/assemblyScript.ts";
import { type ProbeDesktop, startProbeDesktop } from "../desktop/probeDesktop.ts";
import { Visitor } from "../localservice/visitor.ts";
import { type RunningService, startService } from "../serviceControl.ts";

/** The streaming engine with nothing of the program above it, a page that steers it, and a service. */
export interface ProbeStudio extends ProbeDesktop {
  service: RunningService;
  page: DesktopWindow;
  log: string[];
  command(...commands: Command[]): Promise<void>;
  ask<Name extends keyof MediaOperations>(
    name: Name,
    ...args: Parameters<MediaOperations[Name]>
  ): Promise<ReturnType<MediaOperations[Name]>>;
  /** A scene with nothing but the camera. */
  showCamera(): Promise<void>;
  /** The stream states that the pages were told, oldest first. */
  told(): number[];
  /** Begins a live at the service and pushes it; completes when pictures arrive. */
  goLive(): Promise<{ id: string; pushAddress: string; word: number }>;
  endLive(live: { id: string }): Promise<void>;
  /** What the service has received, the newest push first. */
  pushes(): Promise<Awaited<ReturnType<typeof pushesOf>>>;
}

const pushesOf = async (service: RunningService) => (await service.control("state")).pushes;

/** The test's own camera and microphone, unless the machine's are wanted. */
const DEVICES = ["--use-fake-device-for-media-stream"];

export async function startProbeStudio(
  switches: readonly string[] = [],
  devices = DEVICES,
  /** Is told the very first engine's process while that loads. */
  onFirstEngine?: (processId: number | undefined) => void,
): Promise<ProbeStudio> {
  const [service, probe] = await Promise.all([
    startService(),
    startProbeDesktop({
      headless: false,
      switches: [...devices, ...switches],
      pages: {
        root: ".",
        publicDir: false,
        plugins: [assemblyScript()],
        worker: { format: "es", plugins: () => [assemblyScript()] },
        build: {
          rolldownOptions: {
            input: [
              resolve("src/platform/media/engine/index.html"),
              resolve("tests/media/page/index.html"),
            ],
          },
        },
      },
    }),
  ]);
  const built = join(probe.folder, "page");
  renameSync(join(built, "src/platform"), join(built, "platform"));
  renameSync(join(built, "tests/media/page/index.html"), join(built, "index.html"));

  const log: string[] = [];
  const { desktop } = probe;
  const open = desktop.openBackgroundPage.bind(desktop);
  desktop.openBackgroundPage = (address) => {
    const engine = open(address);
    if (onFirstEngine) engine.once("begun", onFirstEngine);
    return engine;
  };
  const media = await startMedia({
    desktop,
    dataFolder: probe.folder,
    mark: processMark(probe.folder),
    recordingsFolder: join(probe.folder, "recordings"),
    origin: probe.origin,
    ingestAddress: "",
    rooms: {
      address: service.settings.roomAddress,
      async session() {
        const visitor = new Visitor(service);
        await visitor.signIn();
        return `${LoginCookie.SESSION}=${visitor.cookies.get(LoginCookie.SESSION)}`;
      },
    },
    log: (text) => log.push(`${Date.now()} ${text}`),
    onPush: () => {},
    onRestart: (standstill) => log.push(`Chromium is back, viewers missed ${standstill}`),
    onScenesLost: () => log.push("the scenes are lost"),
    onDiskTrouble: (lost) => log.push(`the disk has no room for ${lost}`),
  });
  const page = await probe.open();
  /** Waits for a page that is just coming back. */
  const run = async (script: string): Promise<unknown> => {
    for (let tries = 0; ; tries++) {
      const isThere = await page.run("'host' in globalThis").catch(() => false);
      if (isThere === true) return page.run(script);
      if (tries > 400) throw new Error("The page does not come back.");
      await sleep(50);
    }
  };

  const studio: ProbeStudio = {
    ...probe,
    service,
    page,
    log,
    async command(...commands) {
      await run(`host.post(${JSON.stringify(MediaChannel.COMMANDS)}, ${JSON.stringify(commands)})`);
    },
    ask: (name, ...args) =>
      run(
        `host.call(${[MediaChannel.OPERATION, name, ...args].map((one) => JSON.stringify(one)).join()})`,
      ) as Promise<never>,
    showCamera: () =>
      studio.command(
        { do: "createScene", uuid: "scene", name: "one" },
        { do: "setCurrentScene", scene: "scene" },
        { do: "createSource", uuid: "camera", type: SourceType.CAMERA, name: "camera" },
        { do: "addItem", scene: "scene", source: "camera" },
      ),
    told: () => log.flatMap((line) => /stream state (\d+)/.exec(line)?.[1] ?? []).map(Number),
    async goLive() {
      const live = await service.control("createLive", { name: service.name });
      await service.control("startLive", { liveId: live.id });
      const word = await studio.ask("goOnAir", live.id);
      await studio.ask("startPush", { word, address: live.pushAddress });
      const arrives = async () => {
        const push = (await studio.pushes()).find(({ liveId }) => liveId === live.id);
        return push !== undefined && push.pictures > 25;
      };
      while (!(await arrives())) await sleep(50);
      return { ...live, word };
    },
    async endLive({ id }) {
      await studio.ask("stopPush", StopStreamReason.OVLIVE_STOP_STREAM_REASON_NORMAL);
      while ((await studio.ask("join")).running.push !== StreamingState.STREAMING_STOPPED)
        await sleep(50);
      await service.control("endLive", { liveId: id });
    },
    pushes: () => pushesOf(service),
    async stop() {
      await media.close();
      await probe.stop();
      await service.stop();
    },
  };
  return studio;
}

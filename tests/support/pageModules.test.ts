import { once } from "node:events";
import { existsSync, readdirSync, renameSync } from "node:fs";
import { type AddressInfo, createServer } from "node:net";
import { join } from "node:path";

import { expect } from "vitest";

import { WindowType } from "#common/windowType.ts";

import { freePorts } from "../freePorts.ts";
import { type Program, RESTARTS, soon, test } from "../program.ts";
import { signedIn } from "../workbenchHost.ts";

/** For a start at which the modules' host listens there. */
const contentAt = (port: string | number) => ({
  WORKBENCH_CONTENT_ADDRESS: `http://content.orvlive.localhost:${port}`,
});

/** A tool of the toolbox: the page, its scripts and what they share are all there. */
async function seeToolbox(program: Program): Promise<void> {
  const page = await program.window(WindowType.STREAMING);
  const toolbox = page.frameLocator("iframe[aria-label=live-bench-copy-toolbox]");
  await toolbox.getByRole("button", { name: "语音播报" }).waitFor(soon);
}

test(
  "the service's page modules are there at the next start while their host is silent or gone",
  { timeout: RESTARTS },
  async ({ program }) => {
    await signedIn(program);
    await seeToolbox(program);
    const kept = join(
      program.folders.userData,
      "Support/download/micro-module/modules_live-bench-copy-toolbox",
    );
    const files = ["index.html", "toolbox.js", "modules_frame.js", "look.css", "fields.js"];
    const isKept = () => {
      const [version = ""] = existsSync(kept) ? readdirSync(kept) : [];
      return files.every((name) => existsSync(join(kept, version, name)));
    };
    await expect.poll(isKept, soon).toBe(true);
    await program.end();

    const silent = createServer(() => {}).listen(0, "127.0.0.1");
    await once(silent, "listening");
    const { port } = silent.address() as AddressInfo;
    await program.start(contentAt(port));
    await seeToolbox(program);
    await program.end();

    // a newer version is asked for, which nobody has
    renameSync(join(kept, readdirSync(kept)[0]!), join(kept, "0.9.0"));
    await program.start(contentAt(port));
    await seeToolbox(program);
    await program.end();
    silent.close();
    const [nobody] = await freePorts(1);
    await program.start(contentAt(nobody!));
    await seeToolbox(program);
  },
);

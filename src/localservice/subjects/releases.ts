import { createReadStream, existsSync, statSync } from "node:fs";
import { open, rm } from "node:fs/promises";
import { join } from "node:path";
import { Readable } from "node:stream";

import { Hono } from "hono";
import { cors } from "hono/cors";
import { stringify } from "yaml";

import { settings } from "#common/settings.ts";
import { packProgram } from "#localservice/programPackage.ts";
import { SavedState } from "#localservice/savedState.ts";
import { note } from "#localservice/sites/offices.ts";
import { subject } from "#localservice/subject.ts";

interface Release {
  version: string;
  /** Older ones must update. */
  minVersion: string;
  changeLog: string;
  size: number;
  sha512: string;
}

/** Versions of the program that are older than anybody's: hosts are up to date until one is published. */
const FIRST = { version: "0.0.0", minVersion: "0.0.0", changeLog: "" };

/** New versions of the program itself, for its updater. */
const releasesSubject = subject({
  title: "Versions of the program",
  permissions: ["enableSilentUpdate"],
  open({ folder }) {
    const published = new SavedState<{ release?: Release }>(folder, "release", () => ({}));
    const fileOf = (version: string) => join(folder, "releases", `${version}.zip`);

    const site = new Hono();
    site.use(cors({ origin: (origin) => origin, credentials: true }));
    site.get("/api/open/latest.yml", (c) => {
      const { release } = published.value;
      if (!release) return c.text(stringify(FIRST));
      const { version, minVersion, changeLog, size, sha512 } = release;
      const files = [{ url: `/packages/${version}.zip`, size, sha512 }];
      return c.text(stringify({ version, minVersion, changeLog, files }));
    });
    site.get("/packages/:name", (c) => {
      const { release } = published.value;
      const file = release && fileOf(release.version);
      if (!file || c.req.param("name") !== `${release.version}.zip` || !existsSync(file))
        return c.notFound();
      const { size, mtimeMs } = statSync(file);
      const tag = `"${mtimeMs}-${size}"`;
      const from = Number(/^bytes=(\d+)-$/.exec(c.req.header("Range") ?? "")?.[1] ?? 0);
      const goesOn = from > 0 && from < size && c.req.header("If-Range") === tag;
      const start = goesOn ? from : 0;
      const body = Readable.toWeb(createReadStream(file, { start })) as ReadableStream;
      return c.body(body, goesOn ? 206 : 200, {
        "Content-Type": "application/zip",
        "Content-Length": String(size - start),
        ETag: tag,
        ...(goesOn && { "Content-Range": `bytes ${start}-${size - 1}/${size}` }),
      });
    });
    site.get("/api/open/download", (c) => {
      const { release } = published.value;
      if (!release) return c.html(note("下载", "您使用的已经是最新版本。"));
      return c.redirect(`/packages/${release.version}.zip`);
    });

    return {
      sites: [[settings.updateAddress, site]],
      switches: {
        /** Packs the running program as a newer one. */
        publishVersion: async ({
          version,
          minVersion = "0.0.0",
          changeLog = "",
        }: {
          version: string;
          minVersion?: string;
          changeLog?: string;
        }) => {
          if (!/^\d+\.\d+\.\d+$/.test(version)) throw new Error("a version is three numbers");
          const described = await packProgram(version, fileOf(version));
          published.change((state) => {
            state.release = { version, minVersion, changeLog, ...described };
          });
          return described;
        },
        /** One byte of the package is another one than the feed knows of. */
        damageVersion: async () => {
          const { release } = published.value;
          if (!release) throw new Error("nothing is published");
          const file = await open(fileOf(release.version), "r+");
          const byte = Buffer.alloc(1);
          const middle = Math.floor(release.size / 2);
          await file.read(byte, 0, 1, middle);
          await file.write(Buffer.from([byte[0]! ^ 1]), 0, 1, middle);
          await file.close();
        },
        withdrawVersion: async () => {
          await rm(join(folder, "releases"), { recursive: true, force: true });
          published.change((state) => {
            delete state.release;
          });
        },
      },
      buttons: [
        {
          text: "Publish",
          switch: "publishVersion",
          fields: {
            version: { label: "Version", value: "7.22.0", required: true },
            minVersion: { label: "Oldest that may run on", value: "0.0.0" },
            changeLog: { label: "What is new", value: "直播间更稳定" },
          },
        },
        { text: "Change one byte of the package", switch: "damageVersion" },
        { text: "Withdraw", switch: "withdrawVersion" },
      ],
    };
  },
});
export default releasesSubject;
declare module "#localservice/subject.ts" {
  interface Subjects {
    releases: typeof releasesSubject;
  }
}

import { createWriteStream, mkdirSync } from "node:fs";
import { readdir, rename, rm, stat } from "node:fs/promises";
import { dirname, join, normalize, sep } from "node:path";
import { Readable } from "node:stream";
import { pipeline } from "node:stream/promises";

import { serveStatic } from "@hono/node-server/serve-static";
import { AwsV4Signer } from "aws4fetch";
import { Hono } from "hono";
import { cors } from "hono/cors";
import { sortBy } from "lodash-es";
import { nanoid } from "nanoid";

import { settings } from "#common/settings.ts";
import type { Account } from "#localservice/accounts.ts";
import type { Seals } from "#localservice/seals.ts";

const KEY_SECONDS = 3600;
const UPLOAD_SECONDS = 600;
/** How far a signed request's clock may be off, in milliseconds. */
const CLOCK = 900_000;

/** Which buckets the keys for a purpose open. */
const buckets: Record<string, string> = {
  "PC_LRC-ANTI-PIRACY": "lrc-anti-piracy",
  PC_OVLIVESTUDIO: "ovlivestudio-public",
};

/**
 * Files by `/bucket/path`. Whoever has keys for the bucket uploads with a request signed as S3 asks, or
 * with an address made by `uploadAddress`; everyone may read.
 */
export class ObjectStorage {
  readonly site = new Hono();
  readonly #folder: string;
  readonly #seals: Seals;

  constructor(folder: string, seals: Seals) {
    this.#folder = join(folder, "storage");
    this.#seals = seals;
    mkdirSync(this.#folder, { recursive: true });

    this.site.use(cors({ origin: "*", exposeHeaders: ["ETag"] }));
    this.site.put("/:bucket/*", async (c) => {
      const path = decodeURIComponent(new URL(c.req.url).pathname);
      const file = normalize(join(this.#folder, path));
      const bucket = c.req.param("bucket");
      if (!file.startsWith(join(this.#folder, bucket) + sep)) return c.text("InvalidKey", 400);
      if (!(this.#invited(path, c.req.query("ticket")) || (await this.#signed(c.req.raw, bucket))))
        return c.text("SignatureDoesNotMatch", 403);

      await keep(file, c.req.raw.body ?? new Blob([]).stream());
      return c.body(null, 200, { ETag: `"${nanoid()}"` });
    });
    // what was uploaded is shown, never run
    this.site.use(async (c, next) => {
      await next();
      c.header("Content-Security-Policy", "sandbox");
      c.header("X-Content-Type-Options", "nosniff");
    });
    this.site.get("*", serveStatic({ root: this.#folder }));
  }

  keysFor(source: string, account: Account) {
    const bucket = buckets[source] ?? "ovlivestudio-public";
    const securityToken = this.#seals.ticket(
      "storage",
      { bucket, accountId: account.id },
      KEY_SECONDS,
    );
    return {
      accessKeyId: `STS.${account.id}`,
      accessKeySecret: this.#seals.of("storage secret", securityToken),
      securityToken,
    };
  }

  /** Takes a picture that came another way, and gives its address. */
  async keepPicture(path: string, picture: Blob): Promise<string> {
    await keep(join(this.#folder, path), picture.stream());
    return `${settings.storageAddress}${encodeURI(path)}`;
  }

  /** The local file behind one of its addresses; nothing for any other. */
  fileAt(address: string): string | undefined {
    if (!address.startsWith(`${settings.storageAddress}/`)) return undefined;
    const file = normalize(join(this.#folder, decodeURIComponent(new URL(address).pathname)));
    return file.startsWith(this.#folder + sep) ? file : undefined;
  }

  /** Takes one file without further keys. */
  uploadAddress(path: string): string {
    const ticket = this.#seals.ticket("upload", { path }, UPLOAD_SECONDS);
    return `${settings.storageAddress}${encodeURI(path)}?ticket=${ticket}`;
  }

  /** Removes the older files of a folder. */
  async keepNewest(path: string, count: number): Promise<void> {
    const folder = join(this.#folder, path);
    const names = await readdir(folder).catch(() => []); // nothing has come yet
    const files = await Promise.all(
      names.map(async (name) => {
        const file = join(folder, name);
        const found = await stat(file).catch(() => undefined); // it got its name just now
        return { file, time: found?.mtimeMs ?? Infinity };
      }),
    );
    const old = sortBy(files, "time").toReversed().slice(count);
    await Promise.all(old.map(({ file }) => rm(file, { force: true })));
  }

  #invited(path: string, ticket: string | undefined): boolean {
    return this.#seals.open("upload", ticket)?.path === path;
  }

  async #signed({ method, url, headers }: Request, bucket: string): Promise<boolean> {
    const authorization = headers.get("Authorization") ?? "";
    const datetime = headers.get("X-Amz-Date") ?? "";
    const sessionToken = headers.get("X-Amz-Security-Token") ?? "";
    const [, accessKeyId = "", region = ""] =
      /Credential=([^/]+)\/\d+\/([^/]+)\/s3\//.exec(authorization) ?? [];
    const signed = /SignedHeaders=([^,]+)/.exec(authorization)?.[1]?.split(";") ?? [];
    const time = Date.parse(
      datetime.replace(/^(\d{4})(\d\d)(\d\d)T(\d\d)(\d\d)(\d\d)Z$/, "$1-$2-$3T$4:$5:$6Z"),
    );
    const keys = this.#seals.open("storage", sessionToken);
    if (keys?.bucket !== bucket || !(Math.abs(time - Date.now()) < CLOCK)) return false;
    const signer = new AwsV4Signer({
      method,
      url,
      headers: [...headers].filter(([name]) => signed.includes(name)),
      accessKeyId,
      secretAccessKey: this.#seals.of("storage secret", sessionToken),
      sessionToken,
      service: "s3",
      region,
      datetime,
      allHeaders: true,
    });
    return (await signer.authHeader()) === authorization;
  }
}

/** Nobody sees a file before all of it is there. */
async function keep(file: string, body: ReadableStream): Promise<void> {
  mkdirSync(dirname(file), { recursive: true });
  const arriving = `${file}.${nanoid()}`;
  await pipeline(Readable.fromWeb(body as never), createWriteStream(arriving));
  await rename(arriving, file);
}

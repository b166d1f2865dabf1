import { execFile } from "node:child_process";
import { createHash } from "node:crypto";
import { promisify } from "node:util";

import { Hono } from "hono";
import { getCookie } from "hono/cookie";
import { nanoid } from "nanoid";

import { settings } from "#common/settings.ts";
import { LoginCookie } from "#gateway/protocol/cookies.ts";
import type { Account, Accounts } from "#localservice/accounts.ts";
import aiBackgroundsPage from "#localservice/pages/aiBackgrounds.html?raw";
import type { ObjectStorage } from "#localservice/sites/storage.ts";

const run = promisify(execFile);
const PATH = "/restful/index/green-screen/pc/home";
const MOST_WORDS = 100;
/** As long as a background's name may be. */
const LONGEST_TITLE = 10;

/** From the top of the picture to its foot. */
const moods: readonly (readonly [words: RegExp, colours: readonly string[]])[] = [
  [/夜|星|月|晚/u, ["0x0b1026", "0x2b3a67", "0xc97b63"]],
  [/海|水|湖|天/u, ["0x8fc9e8", "0x3d8fb5", "0xe8d9b5"]],
  [/森|林|树|草|绿/u, ["0xb9d7a8", "0x4f7f52", "0x22402b"]],
  [/花|粉|春/u, ["0xfbe4ea", "0xe9a6b8", "0xa8c69f"]],
  [/雪|冬|冰/u, ["0xdfeaf3", "0xb7cbdc", "0xf7fafc"]],
  [/暖|秋|木|家|室/u, ["0xf1e0c6", "0xc79a6b", "0x6d4a33"]],
];

interface Parts {
  readonly accounts: Accounts;
  readonly storage: ObjectStorage;
  /** Puts the picture into the account's library. */
  keep(account: Account, made: { readonly title: string; readonly url: string }): void;
}

/** A page for the host's own browser, where a few words become a background. */
export function aiBackgrounds({ accounts, storage, keep }: Parts): Hono {
  const site = new Hono();
  site.get(PATH, (c) => {
    if (accounts.signedIn(getCookie(c, LoginCookie.SESSION))) return c.html(aiBackgroundsPage);
    const back = encodeURIComponent(settings.livePlatformAddress + PATH);
    return c.redirect(`${settings.loginAddress}/?redirectURL=${back}`);
  });
  site.post(PATH, async (c) => {
    const account = accounts.signedIn(getCookie(c, LoginCookie.SESSION));
    if (!account) return c.json({ message: "请先登录" }, 401);
    // a page of another site can send a plain form with the host's cookies, but never this type
    if (c.req.header("Content-Type") !== "application/json")
      return c.json({ message: "请求格式错误" }, 415);
    const { words } = await c.req.json<{ words?: unknown }>();
    const wish = typeof words === "string" ? words.trim().slice(0, MOST_WORDS) : "";
    if (!wish) return c.json({ message: "请描述您想要的背景" }, 400);
    const path = `/ovlivestudio-public/backgrounds/${account.id}/${nanoid()}.png`;
    const made = {
      title: wish.slice(0, LONGEST_TITLE),
      url: await storage.keepPicture(path, await paint(wish)),
    };
    keep(account, made);
    return c.json(made);
  });
  return site;
}

/** The same words give the same picture. */
async function paint(words: string): Promise<Blob> {
  const digest = createHash("sha256").update(words).digest();
  const own = [0, 3, 6].map((at) => `0x${digest.toString("hex", at, at + 3)}`);
  const colours = moods.find(([pattern]) => pattern.test(words))?.[1] ?? own;
  const named = colours.map((colour, index) => `c${index}=${colour}`).join(":");
  const lean = 200 + ((digest[0] ?? 0) % 320);
  const ground = `gradients=s=720x1280:${named}:nb_colors=3:x0=${lean}:y0=0:x1=${720 - lean}:y1=1280`;
  const as = ["-vf", "vignette=PI/5", "-frames:v", "1", "-c:v", "png", "-f", "image2pipe", "-"];
  const { stdout } = await run("ffmpeg", ["-v", "error", "-f", "lavfi", "-i", ground, ...as], {
    encoding: "buffer",
    maxBuffer: 1e8,
  });
  return new Blob([new Uint8Array(stdout)], { type: "image/png" });
}

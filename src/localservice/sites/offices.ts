/*
 * Small sites that stand in for services around the live platform: the marketplace's windows,
 * avatars, log uploads, a table of computing power and the intranet check. Each function builds
 * its own Hono app, which keeps nothing between requests; what must last goes to the `Records` or
 * `ObjectStorage` handed in. `note` is apart from them and wraps any content in a plain page with
 * the shared style.
 */
import { Hono } from "hono";
import { cors } from "hono/cors";
import { html } from "hono/html";

import type { Accounts } from "#localservice/accounts.ts";
import dataScreenPage from "#localservice/pages/dataScreen.html?raw";
import feedbackPage from "#localservice/pages/feedback.html?raw";
import loginPage from "#localservice/pages/login.html?raw";
import messagesPage from "#localservice/pages/messages.html?raw";
import thanksPage from "#localservice/pages/thanks.html?raw";
import type { Records } from "#localservice/sites/records.ts";
import type { ObjectStorage } from "#localservice/sites/storage.ts";

/**
 * Names the asking origin instead of `*`, because browsers refuse a wildcard for requests that
 * carry credentials.
 */
const open = () => cors({ origin: (origin) => origin, credentials: true });

/** Pages of the marketplace that the program shows in small windows. */
export function marketplaceSite(records: Records): Hono {
  const site = new Hono();
  site.get("/app/brivo/zdv-login/redirect", (c) => c.html(loginPage));
  site.get("/app/mqv/live-message/index.html", (c) => c.html(messagesPage));
  site.get("/app/mqv/live-data-screen/index.html", (c) => c.html(dataScreenPage));
  site.get("/app/mqv/live-feedback/index.html", (c) => c.html(feedbackPage));
  site.post("/app/mqv/live-feedback/index.html", async (c) => {
    // Stored before the thanks are shown, so a failure to store does not end in thanks.
    records.add("feedback", c.req.path, await c.req.parseBody());
    return c.html(thanksPage);
  });
  return site;
}

/** Celadon, clay, moss and lamp light: a face without a picture belongs into the program's room. */
const TONES = ["#4d777b", "#95604c", "#667253", "#94743f"];

export function avatarSite(accounts: Accounts): Hono {
  const site = new Hono();
  site.use(open());
  site.get("/avatar/getAvatar.do", async (c) => {
    const account = accounts.byId(c.req.query("userId") ?? "");
    // Taken by code point, so that a first character outside the basic plane, such as an emoji, is
    // not cut in half. An unknown account gets a question mark.
    const letter = String.fromCodePoint((account?.nick ?? "?").codePointAt(0)!);
    // The same account keeps its colour: id 6 gives 6 % 4 = 2, the third tone. Without an account
    // it is the first.
    const tone = TONES[Number(account?.id ?? 0) % TONES.length];
    // The template escapes what is put in, so a nick that begins with `<` does not break the SVG.
    const picture = await html`<svg
      xmlns="http://www.w3.org/2000/svg"
      viewBox="0 0 128 128"
      width="128"
      height="128"
    >
      <rect width="128" height="128" fill="${tone}" />
      <text
        x="64"
        y="86"
        text-anchor="middle"
        font-family="Noto Sans CJK SC, sans-serif"
        font-size="60"
        fill="#fff1d6"
      >
        ${letter}
      </text>
    </svg>`;
    return c.body(picture, 200, { "Content-Type": "image/svg+xml" });
  });
  return site;
}

/** Each live leaves one. */
const KEPT_LOGS = 50;

export function logSite(storage: ObjectStorage): Hono {
  const site = new Hono();
  site.use(open());
  site.post("/api/open/log/getOSSUploadUrl", async (c) => {
    const { args } = await c.req.json<{ args?: { appId?: string; fileName?: string }[] }>();
    // Missing values become empty strings, which the patterns below refuse as well.
    const { appId = "", fileName = "" } = args?.[0] ?? {};
    // Both become parts of a storage path: neither may hold a slash, and a file name of two dots
    // would lead out of the folder. The refusal is told in the body, with status 200.
    if (!/^\w+$/.test(appId) || !/^[^/\\]+$/.test(fileName) || fileName === "..")
      return c.json({ success: false, error: "appId or fileName missing" });
    // Makes room before the address is given out: 49 older logs stay, and the one about to come is
    // the fiftieth.
    await storage.keepNewest(`/logs/${appId}`, KEPT_LOGS - 1);
    return c.json({ success: true, data: storage.uploadAddress(`/logs/${appId}/${fileName}`) });
  });
  return site;
}

/**
 * How strong processors and graphics cards are, 0 to 100, by a part of their names. The program takes the
 * match for the machine it runs on.
 */
export function computingPowerSite(): Hono {
  const site = new Hono();
  site.use(open());
  site.get("/computing-power", (c) =>
    c.json({
      cpu: [
        { name: "intel", power: 60 },
        { name: "amd", power: 60 },
        { name: "arm", power: 60 },
      ],
      gpu: [
        { name: "nvidia", power: 80 },
        { name: "amd", power: 60 },
        { name: "intel", power: 40 },
      ],
    }),
  );
  return site;
}

/** Whether the program runs inside the maker's own network: never here. */
export function intranetSite(): Hono {
  const site = new Hono();
  site.use(open());
  site.get("/is_white_list.json", (c) => c.json({ content: false }));
  return site;
}

/**
 * Strings are escaped, while content made with `html` goes in as markup.
 */
export function note(title: string, content: unknown) {
  return html`<!doctype html>
    <html lang="zh-CN">
      <meta charset="utf-8" />
      <title>${title}</title>
      <link rel="stylesheet" href="/look.css" />
      <main style="max-width: 560px; margin: auto; padding: 32px 20px">
        <h1 style="margin-bottom: 16px">${title}</h1>
        ${content}
      </main>
    </html>`;
}

import { Hono } from "hono";
import { html } from "hono/html";

import { settings } from "#common/settings.ts";
import { subject } from "#localservice/subject.ts";

const page = (title: string, content?: unknown) =>
  html`<!doctype html>
    <html lang="zh-CN">
      <meta charset="utf-8" />
      <meta name="viewport" content="width=device-width" />
      <title>入驻</title>
      <link rel="stylesheet" href="/look.css" />
      <main class="empty" style="height: 100vh; gap: 16px">
        <img src="/art/thanks.svg" alt="" />
        <h1>${title}</h1>
        ${content}
      </main>
    </html>`;

/** Pages that a host opens with his phone, by the codes that the program shows. */
const phonePagesSubject = subject({
  title: "Pages for phones",
  open({ accounts }) {
    const marketplace = new Hono();
    marketplace.get("/orvlive/video.html", (c) => {
      const id = encodeURIComponent(c.req.query("id") ?? "");
      return c.redirect(`${settings.livePlatformAddress}/watch/${id}`);
    });

    const settling = new Hono();
    const path = "/app/brivo/app-anchor-settle-in/home";
    const accountIn = (code = "") => accounts.byId(Buffer.from(code, "base64").toString("utf8"));
    settling.get(path, (c) => {
      const account = accountIn(c.req.query("auth_id"));
      return c.html(
        page(
          account ? `${account.nick}，欢迎入驻` : "账号不存在",
          account && html`<form method="post"><button class="next">完成实名认证</button></form>`,
        ),
      );
    });
    settling.post(path, (c) => {
      const account = accountIn(c.req.query("auth_id"));
      if (!account) return c.text("账号不存在", 404);
      accounts.put({ name: account.name, mayPublish: true });
      return c.html(page("认证完成，请回到电脑继续。"));
    });
    return {
      sites: [
        [settings.pageAddress, marketplace],
        [settings.pagePreAddress, marketplace],
        [settings.livePlatformAddress, settling],
        [settings.livePlatformPreAddress, settling],
      ],
    };
  },
});
export default phonePagesSubject;
declare module "#localservice/subject.ts" {
  interface Subjects {
    phonePages: typeof phonePagesSubject;
  }
}

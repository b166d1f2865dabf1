import { Hono } from "hono";
import { getCookie } from "hono/cookie";

import { settings } from "#common/settings.ts";
import { LoginCookie } from "#gateway/protocol/cookies.ts";
import { subject } from "#localservice/subject.ts";

const BUCKET = "ovlivestudio-public";

/** What the program keeps at the service beside its pages: store files that have grown too large. */
const programFilesSubject = subject({
  title: "Files of the program",
  open({ accounts, storage }) {
    const site = new Hono();
    site.get("/host/storage-keys", (c) => {
      const account = accounts.signedIn(getCookie(c, LoginCookie.SESSION));
      if (!account) return c.json({ message: "请先登录" }, 401);
      const source = c.req.query("source") ?? "";
      return c.json({ ...storage.keysFor(source, account), bucket: BUCKET });
    });
    return { sites: [[settings.contentAddress, site]] };
  },
});
export default programFilesSubject;

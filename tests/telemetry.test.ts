import { expect, vi } from "vitest";

import { WindowType } from "#common/windowType.ts";

import { type Program, test } from "./program.ts";
import { signedIn } from "./workbenchHost.ts";

/** What the service has been told, oldest first. */
async function told({ service }: Program) {
  const records = await service("records", {});
  return records.flatMap(({ events }) => events);
}

const soon = { timeout: 90_000, interval: 200 };
const evening = { timeout: 300_000 };

test(
  "the service hears of views, clicks and errors of a window, each once and with the account",
  evening,
  async ({ program }) => {
    const workbench = await signedIn(program);
    await workbench.getByRole("button", { name: "直播设置" }).waitFor();
    const account = await workbench.evaluate(
      () => (globalThis as unknown as { zdvInfo: { anchorId: string } }).zdvInfo.anchorId,
    );
    await workbench.getByRole("button", { name: "添加元素" }).click();
    await workbench.evaluate(() => {
      setTimeout(() => {
        throw new RangeError("out of reach");
      });
    });
    await vi.waitFor(async () => {
      const all = await told(program);
      const own = all.filter((each) => each.page === "streaming" && each.account === account);
      expect(own.some(({ event }) => event.startsWith("PV"))).toBe(true);
      expect(own.some(({ event }) => event === "CLK /page.click")).toBe(true);
      const shown = all.filter(({ event }) => /^EXP .*yuansushiyong/.test(event));
      expect(shown).toHaveLength(2); // by a window that tells of them as it loads
      const errors = all.filter(
        ({ event, fields }) => event === "error" && fields["p5"] === "RangeError",
      );
      expect(errors).toHaveLength(1);
      expect(errors[0]).toMatchObject({ account, version: expect.stringMatching(/^\d+\./) });
      expect(all.some(({ event }) => event === "start_main_process")).toBe(true);
    }, soon);
  },
);

test("the workbench's usage events reach the service's collector", evening, async ({ program }) => {
  await program.window(WindowType.STREAMING);
  await vi.waitFor(async () => {
    const all = await told(program);
    const performance = all.find(({ event }) => event === "performance");
    expect(performance).toMatchObject({ page: "Page_Trace_Anchor_Live" });
    expect(performance?.fields).toMatchObject({ fps: expect.stringMatching(/^\d+$/) });
  }, soon);
});

test(
  "what happens without a network arrives afterwards, in order",
  evening,
  async ({ program }) => {
    const workbench = await program.window(WindowType.STREAMING);
    const session = await workbench.context().newCDPSession(workbench);
    const cut = (offline: boolean) =>
      session.send("Network.emulateNetworkConditions", {
        offline,
        latency: 0,
        downloadThroughput: -1,
        uploadThroughput: -1,
      });
    await cut(true);
    await workbench.evaluate(async () => {
      const { __ZDV_OQT_INSTANCE__: tracker } = globalThis as unknown as {
        __ZDV_OQT_INSTANCE__: { log(type: string, fields: object): void };
      };
      for (const p1 of ["first", "second", "third"]) {
        tracker.log("event", { p1 });
        await new Promise((resolve) => setTimeout(resolve, 700));
      }
    });
    const names = async () =>
      (await told(program))
        .map(({ event }) => event)
        .filter((name) => /^(first|second|third)$/.test(name));
    expect(await names()).toEqual([]);
    await cut(false);
    await vi.waitFor(async () => expect(await names()).toEqual(["first", "second", "third"]), soon);
  },
);

import { expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { page } from "vitest/browser";

import { IpcChannel, WindowEvent } from "#common/ipcChannel.ts";
import { SourceType } from "#common/sources.ts";
import { liveConfigApi } from "#gateway/client/api/liveConfigApi.ts";
import { userCheckApi } from "#gateway/client/api/userCheckApi.ts";
import { CreateSource } from "#pages/createSource/CreateSource.tsx";
import { fakeShell } from "#renderer/base/fakeShell.ts";
import { Frame } from "#renderer/ui/Frame.tsx";

const entry = (value: string, name: string, isEnabled: boolean | string = "true") => ({
  bizScene: { detail: { value, name, type: value }, isEnabled },
});
const requests = () =>
  fakeShell.posted
    .filter(([channel]) => channel === IpcChannel.SEND_TO_WINDOW_BY_ID)
    .map(([, message]) => message);
const picture = (name: string) =>
  page.screenshot({ path: `../../../test-results/pages/create-source${name}.png` });

test("three pictures go as one request, a material as the service gave it", async () => {
  const card = entry("customizedCard", "自定义贴片");
  const data = [
    card,
    entry("orderMods", "订单"),
    entry("anchorCard", "主播卡", false),
    entry("intelligentCard", "智能卡"),
  ];
  vi.spyOn(liveConfigApi, "fetchMaterialCenterScenes").mockResolvedValue({ data });
  vi.spyOn(userCheckApi, "checkAiItemCardPermission").mockResolvedValue({ data: true });
  const path = "/home/live/picture.png";
  fakeShell.answer("desktop:file-path", () => path);
  fakeShell.deliver(IpcChannel.WINDOW_ONMOUNT_ARGS, {
    pageData: { parentWindowId: 3 },
    webContentId: 7,
  });

  await page.viewport(600, 540);
  await render(
    <Frame>
      <div style={{ height: "100vh" }}>
        <CreateSource />
      </div>
    </Frame>,
  );
  await document.fonts.ready;
  await picture("");
  const chooser = document.querySelector<HTMLInputElement>("input[type=file]")!;
  const chosen = new DataTransfer();
  const names = ["a.png", "b.png", "c.png"];
  for (const name of names) chosen.items.add(new File([], name));
  chooser.files = chosen.files;
  chooser.dispatchEvent(new Event("change", { bubbles: true }));
  await expect.poll(requests).toHaveLength(1);
  expect(requests()[0]).toMatchObject({
    targetId: 3,
    fromId: 7,
    event: IpcChannel.EVENT_CREATE_SOURCE_ACTION,
    payload: {
      event: WindowEvent.EVENT_CREATE_SOURCE_BY_TYPE,
      sourceType: SourceType.IMAGE,
      data: { files: names.map((name) => ({ name, path })) },
    },
  });

  await page.getByRole("tab", { name: "素材中心" }).click();
  await expect.element(page.getByText("自定义贴片")).toBeVisible();
  for (const hidden of ["订单", "主播卡", "智能卡"])
    await expect.element(page.getByText(hidden)).not.toBeInTheDocument();
  await picture("-materials");
  await page.getByText("自定义贴片").click();
  expect(requests()[1]).toMatchObject({ payload: { materialEntry: card.bizScene } });
});

test("materials are offered also when the service does not say whether the host has the card", async () => {
  const data = [entry("customizedCard", "自定义贴片")];
  vi.spyOn(liveConfigApi, "fetchMaterialCenterScenes").mockResolvedValue({ data });
  vi.spyOn(userCheckApi, "checkAiItemCardPermission").mockRejectedValue(new Error("no answer"));
  await render(
    <Frame>
      <CreateSource />
    </Frame>,
  );
  await page.getByRole("tab", { name: "素材中心" }).click();
  await expect.element(page.getByText("自定义贴片")).toBeVisible();
});

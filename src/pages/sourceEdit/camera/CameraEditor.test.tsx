import { notifications } from "@mantine/notifications";
import { beforeEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { page, userEvent } from "vitest/browser";

import { BEAUTY_FILTER, CLUT_FILTER } from "#common/filters.ts";
import { IpcChannel } from "#common/ipcChannel.ts";
import { SourceType } from "#common/sources.ts";
import { StoreKey } from "#common/storeKey.ts";
import { customTemplateApi } from "#gateway/client/api/customTemplateApi.ts";
import { liveRoomApi } from "#gateway/client/api/liveRoomApi.ts";
import { TemplateStore } from "#pages/sourceEdit/camera/templates/templateStore.ts";
import { SourceEdit } from "#pages/sourceEdit/SourceEdit.tsx";
import { SourceEditStore } from "#pages/sourceEdit/sourceEditStore.ts";
import { filterProperties } from "#platform/media/client/filterProperties.ts";
import { fakeShell } from "#renderer/base/fakeShell.ts";
import { downloaderStore, localStore } from "#renderer/base/stores.ts";
import { Frame } from "#renderer/ui/Frame.tsx";
import type { FilterRecord } from "#windows/messages/filters.ts";

vi.mock("#platform/media/client/livePictures.ts", () => ({
  showLivePictures: () => () => {},
  readSharedFrame: () => ({ buffer: new Uint8Array(), width: 0, height: 0, format: 1 }),
}));

fakeShell.deliver(IpcChannel.WINDOW_ONMOUNT_ARGS, {
  pageData: { parentWindowId: 3 },
  webContentId: 7,
});
beforeEach(() => {
  fakeShell.posted.length = 0;
  notifications.clean();
});

/** What the workbench was told to set, newest last. */
function changes(): Record<string, unknown>[] {
  return fakeShell.posted.flatMap(([, message]) => {
    const { event, payload } = (message ?? {}) as {
      event?: string;
      payload?: { filter: { setting: Record<string, unknown> } };
    };
    return event === IpcChannel.EVENT_FILTER_ACTION && payload ? [payload.filter.setting] : [];
  });
}

const filterOf = (type: string, setting: FilterRecord["setting"]): FilterRecord => ({
  id: type,
  name: type,
  type,
  visible: true,
  setting,
  property: filterProperties(type),
});

function mount(store: SourceEditStore, setting: object): void {
  store.mount({
    sourceId: "s1",
    sourceType: SourceType.CAMERA,
    sourceProperty: "[]",
    sourceSetting: "{}",
    filters: [
      filterOf(BEAUTY_FILTER, { isEnableMakeUp: true, isOpenSkinBeauty: true, ...setting }),
      filterOf(CLUT_FILTER, { is_open_clut: true }),
    ],
  });
}

/** A template's content, as a camera with that setting gives it. */
function ruleOf(setting: object): string {
  const store = new SourceEditStore();
  mount(store, setting);
  return JSON.stringify(new TemplateStore(store).values);
}

async function open(tab: string, setting: object = {}): Promise<SourceEditStore> {
  await page.viewport(610, 538);
  const store = new SourceEditStore();
  await render(
    <Frame>
      <div style={{ height: "100vh" }}>
        <SourceEdit store={store} />
      </div>
    </Frame>,
  );
  mount(store, setting);
  await page.getByRole("tab", { name: tab }).click();
  return store;
}

test("one item is set at a time, a reset turns both flags over, and its answer is shown", async () => {
  const store = await open("美颜设置");
  await page.getByRole("tab", { name: "五官" }).click();
  await page.getByRole("button", { name: "大眼" }).click();
  const strength = page.getByRole("textbox", { name: "强度" });
  await strength.fill("0.5");
  await userEvent.tab();
  await expect.poll(() => changes().at(-1)).toEqual({ BigEye: 0.5 });

  const waits = () => expect.poll(() => store.isResetting).toBe(true); // not for long
  await Promise.all([waits(), page.getByRole("button", { name: "重置" }).click()]);
  expect(changes().at(-1)).toEqual({
    "isOpenSkinBeauty.isResetSkinBeauty": true,
    "isOpenFaceShape.isResetFaceShape": true,
  });
  fakeShell.deliver(IpcChannel.MESSAGE_FROM_OTHER_WINDOW, {
    event: IpcChannel.EVENT_UPDATE_FILTER_SETTING,
    payload: { filterId: BEAUTY_FILTER, newSetting: '{"isOpenSkinBeauty":true,"BigEye":0.2}' },
  });
  expect(store.isResetting).toBe(false);
  await expect.element(strength).toHaveValue("0.2");
});

test("a press beside a switch and its name changes nothing", async () => {
  await open("美妆设置");
  const makeup = page.getByRole("switch", { name: "开启美妆" });
  await expect.element(makeup).toBeChecked();
  const place = page.getByText("开启美妆").element().parentElement!;
  const { width, height } = place.getBoundingClientRect();
  const press = (x: number) => page.elementLocator(place).click({ position: { x, y: height / 2 } });
  await press(width - 10);
  await expect.element(makeup).toBeChecked();
  await press(10);
  await expect.element(makeup).not.toBeChecked();
});

test("the cloth's colour counts that was typed right before the window closes", async () => {
  const store = await open("绿幕设置");
  store.showGreen({ enabled: true });
  const colour = page.getByRole("textbox", { name: "颜色值" });
  await colour.fill("#0000ff");
  (colour.element() as HTMLElement).blur();
  dispatchEvent(new Event("pagehide"));
  expect(fakeShell.posted.at(-1)?.[1]).toMatchObject({
    event: IpcChannel.EVENT_GREEN_COLOR,
    payload: { newSetting: { color_r: 0, color_g: 0, color_b: 1 } },
  });
});

/** One that the host has chosen for a camera. */
function keepTemplate(rule: string) {
  localStore.set(StoreKey.CAMERA_MEIYAN_TEMPLATE_CONFIG_ENABLE, true);
  localStore.set(StoreKey.TEMPLATE_MY_CONFIG, "t1");
  const template = { id: "t1", type: 1, name: "晚场" } as const;
  vi.spyOn(customTemplateApi, "getCommonTemplateListReq").mockResolvedValue({ data: [template] });
  vi.spyOn(customTemplateApi, "getTemplate").mockResolvedValue({ name: "晚场", rule });
  return vi.spyOn(customTemplateApi, "updateCommonTemplateReq").mockResolvedValue({ result: true });
}

test("a camera leaves a template alone that another one wears", async () => {
  const update = keepTemplate(ruleOf({ blurAlpha: 0.9 }));
  const store = await open("美颜设置");
  const templates = new TemplateStore(store);
  await templates.load({ restore: true });
  expect(templates.chosen).toBeUndefined();
  await page.getByRole("tab", { name: "美体设置" }).click();
  await expect.element(page.getByRole("switch", { name: "开启美体" })).toBeVisible();
  expect(update).not.toHaveBeenCalled();
  expect(localStore.get(StoreKey.TEMPLATE_MY_CONFIG)).toBe("t1");
});

test("who leaves a changed template is asked first, and renaming one keeps its values", async () => {
  const update = keepTemplate(ruleOf({ blurAlpha: 0.9 }));

  const store = await open("美颜设置", { blurAlpha: 0.9 });
  await expect.element(page.getByRole("combobox", { name: "模版" })).toHaveValue("晚场");
  store.onSettingChange(store.filterOf(BEAUTY_FILTER)!, { blurAlpha: 0 });
  await page.getByRole("tab", { name: "美体设置" }).click();
  await page.getByRole("button", { name: "保存", exact: true }).click();
  await expect.element(page.getByRole("switch", { name: "开启美体" })).toBeVisible();
  expect(update.mock.calls[0]?.[0]).toMatchObject({ id: "t1", data: { blurAlpha: 0, BigEye: 0 } });

  await page.getByRole("tab", { name: "美颜设置" }).click(); // nothing to ask any more
  await page.getByRole("combobox", { name: "模版" }).click();
  await page.getByRole("button", { name: "重命名" }).click();
  await page.getByRole("textbox", { name: "命名自定义模板" }).fill("午场");
  await page.getByRole("button", { name: "修改" }).click();
  await expect
    .poll(() => update.mock.calls.at(-1)?.[0])
    .toEqual({ id: "t1", type: 1, name: "午场" });

  localStore.set(StoreKey.CAMERA_MEIYAN_AUTO_SAVE, true);
  update.mockReturnValue(new Promise(() => {})); // the line is gone
  await page.getByRole("button", { name: "清晰" }).click();
  await page.getByRole("textbox", { name: "强度" }).fill("0.5");
  await userEvent.tab();
  await page.getByRole("tab", { name: "美体设置" }).click();
  await expect.element(page.getByRole("switch", { name: "开启美体" })).toBeVisible();
  localStore.delete(StoreKey.CAMERA_MEIYAN_AUTO_SAVE);
  localStore.delete(StoreKey.CAMERA_MEIYAN_TEMPLATE_CONFIG_ENABLE);
});

test("a colour look that has not come is not applied; its button says when fetching fails", async () => {
  const [near, far] = ["http://content/a.png", "http://content/b.png"] as const;
  downloaderStore.set(StoreKey.DOWNLOADER_FILE_MAP, { [near]: "/downloads/a.png" });
  const asked = vi.spyOn(liveRoomApi, "listCameraFilterMaterials").mockResolvedValue({
    model: [
      { tid: "1", name: "复古", resourceUrl: near },
      { tid: "2", name: "夜色", resourceUrl: far },
      { tid: "3", name: "原图", resourceUrl: far },
    ],
  });
  await open("滤镜设置");
  // the service's answer comes when the host is there already
  localStore.set(StoreKey.CAMERA_FILTER_MATERIALLIST, [
    { categoryId: "all", name: "全部" },
    { categoryId: "c1", name: "胶片" },
  ]);
  await page.getByRole("button", { name: "夜色" }).click({ position: { x: 5, y: 5 } });
  await page.getByRole("button", { name: "复古" }).click();
  await expect.poll(() => changes().at(-1)).toEqual({ image_path: "/downloads/a.png" });
  expect(changes().filter((change) => "image_path" in change)).toHaveLength(1);
  expect(asked.mock.calls).toEqual([[{ categoryId: "c1" }]]);
  expect(fakeShell.posted).toContainEqual([IpcChannel.START_DOWNLOAD_FILE, { url: [far] }]);

  await page.getByRole("button", { name: "下载", exact: true }).click();
  downloaderStore.set(StoreKey.DOWNLOADER_FILE_MAP, {
    [near]: "/downloads/a.png",
    [far]: ["/downloads/b/readme.txt"],
  });
  await expect.element(page.getByText("下载失败，请稍后重试")).toBeVisible();

  // switched off, all of it is still seen and takes no press
  await page.getByRole("switch", { name: "开启滤镜" }).click();
  await expect.poll(() => changes().at(-1)).toEqual({ is_open_clut: false });
  await page.getByText("复古").click({ force: true });
  expect(changes().at(-1)).toEqual({ is_open_clut: false });
});

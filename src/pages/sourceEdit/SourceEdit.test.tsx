import "@mantine/dates/styles.layer.css";
import { notifications } from "@mantine/notifications";
import { beforeEach, expect, test, vi } from "vitest";
import { cleanup, render } from "vitest-browser-react";
import { page, userEvent } from "vitest/browser";

import { BEAUTY_FILTER, PUHUI_FILTER } from "#common/filters.ts";
import { IpcChannel, WindowEvent } from "#common/ipcChannel.ts";
import { SourceType } from "#common/sources.ts";
import { textMaterialApi } from "#gateway/client/api/textMaterialApi.ts";
import { SourceEdit } from "#pages/sourceEdit/SourceEdit.tsx";
import { SourceEditStore } from "#pages/sourceEdit/sourceEditStore.ts";
import { sourceProperties } from "#platform/media/client/sourceProperties.ts";
import { fakeShell } from "#renderer/base/fakeShell.ts";
import { Frame } from "#renderer/ui/Frame.tsx";
import { seeToast } from "#renderer/ui/testToast.ts";

vi.mock("#platform/media/client/livePictures.ts", () => ({
  showLivePictures: () => () => {},
  readSharedFrame: () => ({ buffer: new Uint8Array(), width: 0, height: 0, format: 1 }),
}));

const machine = {
  cameras: [
    { id: "1", name: "iPhone 15 Camera" },
    { id: "2", name: "HD Webcam C920" },
  ],
  microphones: [],
  windows: () => [],
  screens: () => [{ id: "0", name: "显示器 1" }],
  hidesPointer: true,
};
const WORKBENCH = 3;
const invoked: [event: string, argument: unknown][] = [];
const answers: Record<string, unknown> = {
  GET_FONT_LIST: [
    { name: "微软雅黑", need_install: false },
    { name: "Noto Sans CJK SC", need_install: false },
    { name: "站酷庆科黄油体", need_install: true },
  ],
  CREATE_TEXT_SOURCE: true,
};

fakeShell.deliver(IpcChannel.WINDOW_ONMOUNT_ARGS, {
  pageData: { parentWindowId: WORKBENCH },
  webContentId: 7,
});
fakeShell.answer("zdv-ipc-service-invoke-to", (event, request) => {
  const { data } = request as { data: unknown[] };
  invoked.push([event as string, data[0]]);
  return answers[event as string];
});
beforeEach(() => {
  fakeShell.posted.length = 0;
  invoked.length = 0;
  notifications.clean();
});

async function open(
  sourceType: SourceType,
  [width, height]: [number, number],
  settings: object = {},
  mountData: object = {},
): Promise<SourceEditStore> {
  await page.viewport(width, height);
  const store = new SourceEditStore();
  await render(
    <Frame>
      <div style={{ height: "100vh" }}>
        <SourceEdit store={store} />
      </div>
    </Frame>,
  );
  store.mount({
    sourceId: "s1",
    sourceType,
    titleName: "-讲解-主机位",
    sourceProperty: JSON.stringify(sourceProperties(sourceType, machine)),
    sourceSetting: JSON.stringify(settings),
    ...mountData,
  });
  await document.fonts.ready;
  return store;
}

const picture = (name: string) =>
  page.screenshot({ path: `../../../test-results/pages/source-edit-${name}.png` });

type Payload = Record<string, unknown>;
/** What the workbench was told under that event. */
function told(wanted: string): Payload[] {
  return fakeShell.posted.flatMap(([channel, message]): Payload[] => {
    const { targetId, event, payload } = (message ?? {}) as Payload;
    const isMeant = channel === IpcChannel.SEND_TO_WINDOW_BY_ID && event === wanted;
    return isMeant && targetId === WORKBENCH ? [payload as Payload] : [];
  });
}
const parse = (text: unknown) => JSON.parse(text as string) as object;
const updates = () =>
  told(IpcChannel.EVENT_UPDATE_SOURCE_SETTING).map((update) => parse(update["newSetting"]));
const timerChanges = () =>
  told(WindowEvent.UPDATE_TIMERGROUP_CONFIG).map((update) => update["changed"]);
const canvasChanges = () =>
  invoked
    .filter(([event]) => event === "CREATE_TEXT_SOURCE")
    .map(([, argument]) => parse((argument as Payload)["settings"]));

test("a new camera gets a picture; only what the host changes goes to the workbench", async () => {
  const properties = ["isOpenSkinBeauty", "isRemoveMakeUpMaterial", "isOpenBeautyBody"];
  const filters = [
    {
      id: "b",
      type: BEAUTY_FILTER,
      setting: { isEnableMakeUp: true },
      property: [...properties, "isOpenBrightEnhance"].map((name) => ({ name })),
    },
    { id: "q", name: "画质", type: PUHUI_FILTER, setting: { mVideoEnhance: 0.4 }, property: [] },
  ];
  const store = await open(SourceType.CAMERA, [610, 538], {}, { filters });
  await picture("camera");
  expect(updates()).toMatchObject([{ video_device_id: "HD Webcam C920:2" }]);

  await page.getByRole("button", { name: "水平翻转" }).click();
  expect(told(IpcChannel.EVENT_SOURCE_PROPERTY_BUTTON_CLICK)).toEqual([
    { sourceId: "s1", buttonName: "horizontal", type: 7 },
  ]);
  await page.getByRole("switch", { name: "画质增强" }).click({ force: true });
  expect(told(IpcChannel.EVENT_FILTER_ACTION)).toMatchObject([
    { filter: { name: "画质", setting: { isOpenVideoEnhance: true } }, action: 5 },
  ]);
  fakeShell.deliver(IpcChannel.MESSAGE_FROM_OTHER_WINDOW, {
    event: WindowEvent.EVENT_UPDATE_FILTER_CONFIG,
    payload: { sourceId: "s2", filters: [{ id: "x" }] },
  });
  expect(store.page.filters).toHaveLength(2);
  await page.getByRole("tab", { name: "绿幕设置" }).click();
  await picture("camera-green");
});

test("a typed path counts at its end and travels with every later change", async () => {
  const file = "/home/live/a.mp4";
  await open(SourceType.MEDIA, [610, 420], { input: file, file }, { volControl: { uuid: "v" } });
  const field = page.getByRole("textbox", { name: "视频文件" });
  expect(field.element().id).toBe("input-file-input");
  await field.fill("/home/live/b.mp4");
  expect(updates()).toEqual([]);
  await page.getByRole("checkbox", { name: "循环播放" }).click();
  const path = { file: "/home/live/b.mp4", input: "/home/live/b.mp4" };
  expect(updates()).toMatchObject([path, { ...path, looping: true }]);
  await picture("video");
});

test("a text comes with its look, is kept, and only then reaches the canvas", async () => {
  const settings = {
    text: "a<b\r\n\r\n满 200 减 30",
    font: { face: "Noto Sans CJK SC", size: 48, flags: 5 },
    color: 0x5e_c2_f5,
    opacity: 100,
    bk_color: 0,
    bk_opacity: 25,
    align: "center",
  };
  answers["GET_TEXT_SETTINGS"] = { settings };
  const create = vi.spyOn(textMaterialApi, "createTextMaterial");
  create.mockRejectedValueOnce("服务繁忙").mockResolvedValue({ id: "t1" });
  await open(SourceType.TEXT, [570, 357]);
  const text = page.getByRole("textbox", { name: "文本", exact: true });
  await expect.element(text).toHaveValue("a<b\n\n满 200 减 30");
  await picture("text");

  await page.getByRole("button", { name: "加粗" }).click();
  const apply = page.getByRole("button", { name: "添加至画布" });
  await seeToast("服务繁忙", apply.click());
  expect(canvasChanges()).toEqual([]);
  await apply.click();
  await expect.poll(canvasChanges).toHaveLength(2);
  const font = { ...settings.font, flags: 4 };
  expect(canvasChanges()).toEqual([{ serverTextId: "t1" }, { ...settings, font }]);

  notifications.clean();
  await page.getByRole("button", { name: "文本突出背景颜色" }).click();
  await page.getByRole("textbox", { name: "Hex" }).fill("#9ed2d8");
  await picture("text-colour");
});

test("the host can write at once, also before the text that is there has come", async () => {
  const settings = { text: "今晚" };
  answers["GET_TEXT_SETTINGS"] = new Promise((resolve) => {
    addEventListener("come", () => resolve({ settings }), { once: true });
  });
  await open(SourceType.TEXT, [570, 357]);
  const text = page.getByRole("textbox", { name: "文本", exact: true });
  await expect.element(text).toHaveFocus();
  await userEvent.keyboard("8:00");
  dispatchEvent(new Event("come"));
  await expect.element(text).toHaveValue("今晚8:00");
});

test("a text kept earlier is edited under its own id", async () => {
  answers["GET_TEXT_SETTINGS"] = { settings: {} };
  const list = ["今晚八点", "前 100 名送杯垫", "<img src=x>"].map((text, id) => ({
    id: `t${id}`,
    content: text,
    extendVal: JSON.stringify({ text, font: { size: 42 } }),
  }));
  const answer = { list, currentPage: "1", totalNum: "3" };
  vi.spyOn(textMaterialApi, "listTextMaterials").mockResolvedValue(answer);
  const update = vi.spyOn(textMaterialApi, "updateTextMaterial").mockResolvedValue({ id: "t0" });
  await open(SourceType.TEXT, [570, 357]);
  await page.getByRole("button", { name: "历史记录" }).click();
  await expect.element(page.getByText("前 100 名送杯垫")).toBeVisible();
  await picture("text-history");
  await page.getByRole("button", { name: "编辑" }).first().click();
  const text = page.getByRole("textbox", { name: "文本", exact: true });
  await expect.element(text).toHaveValue("今晚八点");
  await page.getByRole("button", { name: "仅保存" }).click();
  await expect.poll(() => update.mock.lastCall?.[0].id).toBe("t0");
});

test("an unsaved text outlives its editor, unless the host himself closes that or the text is saved", async () => {
  const shown = { text: "满 200 减 30" };
  answers["GET_TEXT_SETTINGS"] = { settings: shown };
  vi.spyOn(textMaterialApi, "createTextMaterial").mockResolvedValue({ id: "t1" });
  const text = page.getByRole("textbox", { name: "文本", exact: true });
  const reopen = async (expected: string) => {
    await cleanup(); // as when another element is set
    await open(SourceType.TEXT, [570, 357], {}, { sourceId: "s3" });
    await expect.element(text).toHaveValue(expected);
  };
  await reopen(shown.text);
  await text.fill("今晚八点");
  await reopen("今晚八点");
  await reopen("今晚八点");
  await page.getByRole("button", { name: "关闭" }).click();
  await expect.poll(() => fakeShell.posted).toContainEqual([IpcChannel.CLOSE_WINDOW, {}]);
  await reopen(shown.text);
  await text.fill("明晚八点");
  const save = page.getByRole("button", { name: "仅保存" });
  await seeToast("文字已保存至历史记录", save.click());
  await reopen(shown.text);
});

test("a countdown without a length says what is missing and does not start", async () => {
  await open(SourceType.TIMER, [600, 436]);
  const before = timerChanges().length;
  await seeToast("请先设置倒计时长", page.getByRole("button", { name: "启动" }).click());
  expect(timerChanges()).toHaveLength(before);
});

test("a countdown is told as a time of today, a start as a press", async () => {
  await open(SourceType.TIMER, [600, 436]);
  for (const [name, value] of Object.entries({ 时: "01", 分: "30" }))
    await page.getByRole("spinbutton", { name }).fill(value);
  await picture("timer");
  const value = expect.stringMatching(/^\d{4}-\d\d-\d\d 01:30:00$/) as string;
  expect(timerChanges().at(-1)).toEqual({ key: "timePicker", value });
  await page.getByRole("button", { name: "启动" }).click();
  expect(timerChanges().at(-1)).toEqual({ key: "btn-clk", value: "" });
  const elsewhere = page.getByRole("heading", { name: "倒计时设置" });
  await page.getByRole("button", { name: "字体颜色" }).click();
  await expect.element(page.getByText("系统推荐")).toBeInViewport({ ratio: 1 }); // the last row of a high panel
  await elsewhere.click();
  await page.getByRole("radio", { name: "目标时间" }).click();
  await page.getByRole("button", { name: "结束时间" }).click();
  await page.getByRole("button", { name: /^1 / }).first().click(); // long gone, or today's midnight at best
  await picture("timer-moment");
  const before = timerChanges().length;
  await seeToast("时间不能早于当前时间", elsewhere.click());
  expect(timerChanges()).toHaveLength(before);
});

test("slides are put in order, and each change carries the whole list", async () => {
  const files = ["1 开窑.png", "2 主人杯.png", "3 包邮.png"].map((name) => ({
    value: `/home/${name}`,
  }));
  await open(SourceType.SLIDERSHOW, [600, 500], { files });
  await page.getByText("1 开窑.png").click();
  await page.getByRole("button", { name: "下移一位" }).click();
  const order = [files[1], files[0], files[2]];
  expect(updates().at(-1)).toEqual({ files: order });
  await picture("slides");
  const time = page.getByRole("textbox", { name: "播放时间间隔(毫秒)" });
  await time.fill("49");
  const loop = page.getByRole("checkbox", { name: "循环播放" });
  await seeToast("请输入50到3600000的数字", loop.click());
  await expect.element(time).toHaveValue("8000");
  expect(updates().at(-1)).toEqual({ files: order, loop: false });
});

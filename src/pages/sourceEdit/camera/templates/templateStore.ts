import { debounce, isEqual } from "lodash-es";
import { makeAutoObservable, runInAction, when } from "mobx";

import { DialogResult } from "#common/dialogResult.ts";
import { BEAUTY_FILTER } from "#common/filters.ts";
import { StoreKey } from "#common/storeKey.ts";
import { textOf } from "#common/text.ts";
import { customTemplateApi } from "#gateway/client/api/customTemplateApi.ts";
import { type CustomTemplate, TemplateKind } from "#gateway/protocol/calls/customTemplate.ts";
import { beautyTable } from "#pages/sourceEdit/camera/looks/beautyTable.ts";
import { valueOf } from "#pages/sourceEdit/camera/looks/filterValues.ts";
import type { SourceEditStore } from "#pages/sourceEdit/sourceEditStore.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import { toast } from "#renderer/ui/toast.tsx";

const MOST = 10;
const NO_SERVICE = "网络异常，请稍后重试";
/** A tab or window that the host leaves waits no longer for the service, in milliseconds. */
const PATIENCE = 1000;
const type = TemplateKind.MEIYAN;

/** What the host answers when he leaves a template with changes. */
export type LeaveAnswer = "save" | "drop" | "saved as new";

/** What a dialog asks at the moment; it answers once. */
export type TemplateQuestion =
  | { readonly ask: "name"; readonly name?: string; answer(name: string | undefined): void }
  | { readonly ask: "leave"; answer(answer: LeaveAnswer, saveAlways: boolean): void };

type Values = Readonly<Record<string, unknown>>;

/**
 * The host's own sets of beauty and face-shape values, kept by the service. The chosen one is remembered;
 * changes are saved into it by themselves, or the host is asked before he leaves.
 */
export class TemplateStore {
  /** Whether this host has templates at all. */
  readonly enabled = localStore.isOn(StoreKey.CAMERA_MEIYAN_TEMPLATE_CONFIG_ENABLE);
  list: readonly CustomTemplate[] = [];
  chosen: CustomTemplate | undefined;
  /** The last one waits in front. */
  questions: readonly TemplateQuestion[] = [];
  readonly #editor: SourceEditStore;
  #saving: Promise<unknown> = Promise.resolve();
  #leaving: Promise<boolean> | undefined;

  constructor(editor: SourceEditStore) {
    this.#editor = editor;
    makeAutoObservable(this, { saveLater: false }, { autoBind: true, deep: false });
  }

  /** `restore`: also the one that was chosen last, when it is this camera that wears it. */
  async load({ restore = false } = {}): Promise<void> {
    const { data } = await customTemplateApi.getCommonTemplateListReq({ type });
    if (Array.isArray(data)) this.#setList(data);
    if (!restore) return;
    const id = textOf(localStore.get(StoreKey.TEMPLATE_MY_CONFIG));
    if (!id) return;
    const listed = this.list.find((template) => textOf(template.id) === id);
    if (!listed) {
      localStore.set(StoreKey.TEMPLATE_MY_CONFIG, "");
      return;
    }
    const template = await this.#read(listed);
    await when(() => this.values !== undefined); // its filters may come later than the list
    if (template && !this.chosen && !this.#isChanged(template)) this.#setChosen(template);
  }

  async #read(listed: CustomTemplate): Promise<CustomTemplate | undefined> {
    try {
      const { rule, name = listed.name } = await customTemplateApi.getTemplate({ id: listed.id });
      return { ...listed, name, ...(rule && { rule }) };
    } catch (error) {
      toast.error(NO_SERVICE);
      rendererLogger.error("[changeChoiceTemplate] error: ", error);
      return undefined;
    }
  }

  // after an answer of the service
  #setList(list: readonly CustomTemplate[]): void {
    runInAction(() => (this.list = list));
  }

  /** Makes it the chosen one; `apply` also gives its values to the camera. */
  async choose(id: string, { apply = false } = {}): Promise<void> {
    const listed = this.list.find((template) => textOf(template.id) === id);
    if (!listed || !this.enabled) {
      this.drop();
      return;
    }
    const template = await this.#read(listed);
    if (!template) return;
    this.#setChosen(template);
    localStore.set(StoreKey.TEMPLATE_MY_CONFIG, id);
    if (apply) await this.#apply(template);
  }

  #setChosen(template: CustomTemplate | undefined): void {
    runInAction(() => (this.chosen = template));
  }

  /** No template: also not in this camera's next editor. */
  drop(): void {
    if (!this.chosen) return; // another camera may wear the remembered one
    this.chosen = undefined;
    localStore.set(StoreKey.TEMPLATE_MY_CONFIG, "");
  }

  async #apply({ rule }: CustomTemplate): Promise<void> {
    try {
      const values = JSON.parse(rule ?? "") as Values;
      const filter = this.#editor.filterOf(BEAUTY_FILTER);
      if (filter) this.#editor.onSettingChange(filter, values);
    } catch (error) {
      this.drop();
      rendererLogger.error("[changeChoiceTemplate] error: ", error);
      await this.load();
    }
  }

  /** Strengths only: no switches and no variants. Nothing without a beauty filter. */
  get values(): Values | undefined {
    const filter = this.#editor.filterOf(BEAUTY_FILTER);
    if (!filter || filter.property.length === 0) return undefined;
    const items = Object.values(beautyTable(this.#editor.page.meiyanInitConfig, filter)).flat();
    return Object.fromEntries(
      items.map(({ propertyName }) => [propertyName, valueOf(filter, propertyName)]),
    );
  }

  /** The camera differs from the template. Fails on a template that cannot be read. */
  #isChanged({ rule }: CustomTemplate): boolean {
    const { values } = this;
    return values !== undefined && !isEqual(values, JSON.parse(rule ?? ""));
  }

  /** The id of a new template with the camera's values; nothing when there is none, which the host has read. */
  async #create(): Promise<string | undefined> {
    const name = await this.#askName();
    if (name === undefined) {
      rendererLogger.info("[saveTemplateBtnClk] fail name is null");
      return undefined;
    }
    const data = this.values;
    if (!data) {
      toast.error("滤镜异常");
      rendererLogger.error("[saveTemplateBtnClk] fail data is null");
      return undefined;
    }
    try {
      const { id, result } = await customTemplateApi.createTemplate({ type, name, data });
      return textOf(result ?? id) || undefined;
    } catch (error) {
      toast.error("创建模版失败");
      rendererLogger.error("[saveTemplateBtnClk] error ", error);
      return undefined;
    }
  }

  #askName(name?: string): Promise<string | undefined> {
    return new Promise((resolve) => {
      this.#ask({ ask: "name", ...(name !== undefined && { name }), answer: resolve });
    });
  }

  #ask(question: TemplateQuestion): void {
    runInAction(() => (this.questions = [...this.questions, question]));
  }

  /** The dialog that asks it goes. */
  settle(question: TemplateQuestion): void {
    this.questions = this.questions.filter((each) => each !== question);
  }

  #isFull(): boolean {
    const { length } = this.list;
    if (length >= MOST) toast.error(`已经达到自定义模版数量上限(${length})`);
    return length >= MOST;
  }

  /** Whether there is a new one, which is the chosen one then. */
  async saveAsNew(): Promise<boolean> {
    if (this.#isFull()) return false;
    const id = await this.#create();
    if (!id) return false;
    toast.success("创建模版成功");
    await this.load();
    await this.choose(id);
    return true;
  }

  /** Its values stay as they are. */
  async rename({ id, name: old }: CustomTemplate): Promise<void> {
    const name = await this.#askName(old);
    if (name === undefined) return;
    try {
      const { result } = await customTemplateApi.updateCommonTemplateReq({ id, type, name });
      if (textOf(result) !== "true") throw new Error("refused");
      await this.load();
      if (this.chosen?.id === id) this.#setChosen({ ...this.chosen, name });
      toast.success("修改成功");
    } catch (error) {
      toast.error("创建模版失败");
      rendererLogger.error("[renameTemplate] error ", error);
    }
  }

  async remove({ id, name }: CustomTemplate): Promise<void> {
    const answer = await confirm({
      title: "删除模版",
      content: `确认删除“${name}”么`,
      okText: "确认",
      showCancel: true,
      height: -1,
      danger: true,
    });
    if (answer !== DialogResult.confirm) return;
    try {
      const { result } = await customTemplateApi.deleteTemplate({ id });
      if (textOf(result) !== "true") throw new Error("refused");
      if (this.chosen?.id === id) this.drop();
      await this.load();
      toast.success("删除成功");
    } catch (error) {
      toast.warning("删除失败");
      rendererLogger.error("[deleteTemplate] error ", error);
    }
  }

  /** After every change of the camera's beauty. */
  readonly saveLater = debounce(() => {
    if (this.chosen && localStore.isOn(StoreKey.CAMERA_MEIYAN_AUTO_SAVE))
      this.#saving = this.#save(this.chosen).catch((error: unknown) =>
        rendererLogger.error("[updateCommonTemplateReq] fail ", error),
      );
  }, 1000);

  /** The camera's values are the template's from now on. */
  async #save({ id }: CustomTemplate): Promise<void> {
    const data = this.values;
    if (!data) throw new Error("no values");
    const { result } = await customTemplateApi.updateCommonTemplateReq({ id, type, data });
    if (textOf(result) !== "true") throw new Error("refused");
    if (this.chosen?.id === id) this.#setChosen({ ...this.chosen, rule: JSON.stringify(data) });
  }

  /**
   * Before the chosen template loses sight of the camera's values: saves them, or asks, once however often
   * the host presses. False when that has failed.
   */
  leave(): Promise<boolean> {
    this.#leaving ??= this.#settle().finally(() => (this.#leaving = undefined));
    return this.#leaving;
  }

  async #settle(): Promise<boolean> {
    const { chosen } = this;
    if (!chosen) return true;
    try {
      this.saveLater.flush();
      await inTime(this.#saving);
      if (!this.#isChanged(this.chosen ?? chosen)) return true;
      if (localStore.isOn(StoreKey.CAMERA_MEIYAN_AUTO_SAVE))
        return await this.#saveNow(chosen, "自动保存成功");
      const [answer, saveAlways] = await this.#askLeave();
      if (answer === "drop") this.drop();
      if (answer !== "save") return true;
      if (saveAlways) localStore.set(StoreKey.CAMERA_MEIYAN_AUTO_SAVE, true);
      return await this.#saveNow(chosen, "保存成功");
    } catch (error) {
      rendererLogger.error("[leaveMyConfig] error ", error);
      return false;
    }
  }

  /** The host reads how it has ended. False when it has failed in time. */
  async #saveNow(chosen: CustomTemplate, done: string): Promise<boolean> {
    const saved = this.#save(chosen).then(
      () => {
        toast.success(done);
        return true;
      },
      (error: unknown) => {
        toast.error(NO_SERVICE);
        rendererLogger.error("[updateCommonTemplateReq] fail ", error);
        return false;
      },
    );
    return (await inTime(saved)) ?? true;
  }

  #askLeave(): Promise<[LeaveAnswer, boolean]> {
    return new Promise((resolve) => {
      this.#ask({ ask: "leave", answer: (answer, saveAlways) => resolve([answer, saveAlways]) });
    });
  }
}

/** What it completes with, or nothing when that takes too long. */
function inTime<Result>(step: Promise<Result>): Promise<Result | undefined> {
  return Promise.race([
    step,
    new Promise<undefined>((resolve) => {
      setTimeout(() => resolve(undefined), PATIENCE);
    }),
  ]);
}

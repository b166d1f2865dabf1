/*
 * Renders the store's open questions as modal dialogs, one for naming a template and one for
 * leaving a changed one. Each dialog first calls the question's answer, which lets the waiting
 * store method go on, and then settles the question, which takes it off the list and so removes
 * the dialog. The dialogs have no open state of their own.
 */
import { Anchor, Button, Checkbox, Modal, TextInput } from "@mantine/core";
import { observer } from "mobx-react-lite";
import { type ReactNode, useState } from "react";

import type {
  TemplateQuestion,
  TemplateStore,
} from "#pages/sourceEdit/camera/templates/templateStore.ts";
import { toast } from "#renderer/ui/toast.tsx";

import css from "#pages/sourceEdit/camera/templates/templates.module.css";

/** What the host is asked about his templates. A later question stands over an earlier one. */
export const TemplateDialogs = observer(function TemplateDialogs({
  templates,
}: {
  templates: TemplateStore;
}) {
  return templates.questions.map((question) => {
    const settle = () => templates.settle(question);
    return question.ask === "name" ? (
      <NameDialog key={question.ask} question={question} onSettled={settle} />
    ) : (
      <LeaveDialog
        key={question.ask}
        question={question}
        onSettled={settle}
        saveAsNew={templates.saveAsNew}
      />
    );
  });
});

/**
 * Extract picks the matching member of the union, so a "leave" dialog gets an answer that takes
 * two arguments and a "name" dialog one that takes a single name.
 */
type Asked<Ask extends TemplateQuestion["ask"]> = {
  question: Extract<TemplateQuestion, { ask: Ask }>;
  onSettled(): void;
};

/**
 * Always opened while mounted. A click outside does not close it, so a half-typed name is not lost
 * by a slip.
 */
function Dialog(props: { title: string; onClose(): void; children: ReactNode; footer: ReactNode }) {
  const { title, onClose, children, footer } = props;
  return (
    <Modal opened onClose={onClose} closeOnClickOutside={false} title={title} size={360} centered>
      <div className={css.content}>{children}</div>
      <footer className={css.footer}>{footer}</footer>
    </Modal>
  );
}

function NameDialog({ question, onSettled }: Asked<"name">) {
  const [name, setName] = useState(question.name ?? "");
  // Undefined means cancelled, and the store then neither creates nor renames.
  const answer = (given: string | undefined) => {
    question.answer(given);
    onSettled();
  };
  const confirm = () => {
    // Trimming serves the test only: three spaces are refused, while " a " is passed on with its
    // spaces.
    if (name.trim()) answer(name);
    else toast.error("保存失败,名称不可为空");
  };
  return (
    <Dialog
      title="命名自定义模板"
      onClose={() => answer(undefined)}
      footer={
        <>
          <Button onClick={() => answer(undefined)}>取消</Button>
          <Button variant="filled" onClick={confirm}>
            {question.name === undefined ? "创建" : "修改"}
          </Button>
        </>
      }
    >
      <TextInput
        data-autofocus
        aria-label="命名自定义模板"
        placeholder="请重命名模板，不超过10个字"
        maxLength={10}
        value={name}
        onChange={(event) => setName(event.currentTarget.value)}
        onKeyDown={({ key }) => {
          if (key === "Enter") confirm();
        }}
      />
    </Dialog>
  );
}

function LeaveDialog(props: Asked<"leave"> & { saveAsNew(): Promise<boolean> }) {
  const { question, onSettled, saveAsNew } = props;
  const [saveAlways, setSaveAlways] = useState(false);
  const answer = (given: Parameters<typeof question.answer>[0]) => {
    // The checkbox goes along with every answer, but the store heeds it only for "save".
    question.answer(given, saveAlways);
    onSettled();
  };
  const saveNew = async () => {
    // When saving as new fails or is cancelled, the question stays unanswered and this dialog
    // stays open for another choice.
    if (await saveAsNew()) answer("saved as new");
  };
  return (
    <Dialog
      title="当前模板参数更新"
      onClose={() => answer("drop")}
      footer={
        <>
          <Anchor component="button" size="sm" onClick={() => void saveNew()}>
            存为新模版
          </Anchor>
          <span className="grow" />
          <Button onClick={() => answer("drop")}>取消</Button>
          <Button variant="filled" onClick={() => answer("save")}>
            保存
          </Button>
        </>
      }
    >
      <p>检测到当前模板的美颜参数有改动，点击「保存」会覆盖原有参数哦</p>
      <Checkbox
        label="后续修改开启自动保存"
        checked={saveAlways}
        onChange={(event) => setSaveAlways(event.currentTarget.checked)}
      />
    </Dialog>
  );
}

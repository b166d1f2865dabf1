import { Button, Checkbox, Modal } from "@mantine/core";
import { InfoIcon, QuestionIcon, WarningIcon, XIcon } from "@phosphor-icons/react";
import { observer } from "mobx-react-lite";
import { type KeyboardEvent, useEffect, useEffectEvent, useState } from "react";

import { DialogResult } from "#common/dialogResult.ts";
import { decodeUriText } from "#common/text.ts";
import { askInFront } from "#platform/desktop/page/windowFrame.ts";
import { formatDuration } from "#renderer/base/formats.ts";
import { localStore } from "#renderer/base/stores.ts";
import { type ConfirmOptions, dialogStore } from "#renderer/ui/dialogStore.ts";
import { IconButton } from "#renderer/ui/IconButton.tsx";

import css from "#renderer/ui/ConfirmDialog.module.css";

/** The page's confirm dialogs, one at a time. */
export const ConfirmDialogs = observer(function ConfirmDialogs() {
  const options = dialogStore.confirmData;
  const isAsking = options !== undefined;
  useEffect(() => (isAsking ? askInFront() : undefined), [isAsking]);
  return (
    options && (
      <ConfirmDialog
        key={options.timestamp} // else a double click on one answers the next, too
        options={options}
        askedAt={dialogStore.askedAt}
        onAnswer={(result) => dialogStore.hideConfirm(result)}
      />
    )
  );
});

function ConfirmDialog(props: {
  options: ConfirmOptions;
  askedAt?: number;
  onAnswer(result: DialogResult): void;
}) {
  const { options, askedAt, onAnswer } = props;
  const { closable = true, contentIcon, height = 0, danger } = options;
  const close = () => onAnswer(DialogResult.close);
  const usual = contentIcon ? 400 : 280;
  const { width = contentIcon ? 560 : 360, over } = options;
  const place = over && document.getElementById(over)?.getBoundingClientRect();
  return (
    <Modal
      opened
      onClose={closable ? close : () => onAnswer(DialogResult.cancel)}
      closeOnClickOutside={false}
      closeOnEscape={closable || options.showCancel === true}
      withCloseButton={false}
      size={width}
      padding={0}
      {...(place && {
        xOffset: 0,
        styles: { inner: { left: place.left, width: place.width } },
      })}
    >
      <div
        className={`${css.dialog} ${options.classNames?.container ?? ""}`}
        data-fits={fitsContent(options) || undefined}
        data-picture={!!contentIcon || undefined}
        data-danger={danger || undefined}
        data-narrow={width < 320 || undefined}
        style={{ minHeight: height < 0 ? undefined : height || usual }}
        onKeyDown={(event) => {
          if (event.key !== "Enter") return;
          // the key that opened the dialog is still held down
          if (event.repeat) event.preventDefault();
          else if (options.showOk !== false && isLine(event)) onAnswer(DialogResult.confirm);
        }}
      >
        {closable && (
          <div className={css.cross}>
            <IconButton
              icon={XIcon}
              label="关闭"
              size="sm"
              raised={danger}
              data-autofocus={danger || undefined}
              onClick={close}
            />
          </div>
        )}
        <Content options={options} />
        <Countdown
          time={options.countdowntime ?? 0}
          from={askedAt}
          text={options.countdownText ?? " 后自动关闭"}
          onEnd={() => {
            if (options.autoCloseWhenCountdownEnd) close();
          }}
        />
        {options.showFooter !== false && <Buttons options={options} onAnswer={onAnswer} />}
      </div>
    </Modal>
  );
}

/** Such a dialog reads from the left; in one of fixed height the words stand in the middle under a sign. */
const fitsContent = ({ height = 0, showFooterRight = false }: ConfirmOptions) =>
  height < 0 || showFooterRight;

/** The first words lead, whether they are the title or the only sentence. */
function Content({ options }: { options: ConfirmOptions }) {
  const { title, content, contentIcon, contentList, subContent, checkboxText } = options;
  const { checkboxStorageKey } = options;
  const isSentence = !title && typeof content === "string";
  return (
    <div className={css.content}>
      {contentIcon && <img src={contentIcon} alt="" />}
      {!contentIcon && !fitsContent(options) && <Sign options={options} />}
      {(title || isSentence) && <h2>{title || content}</h2>}
      {!isSentence && content && <div className={css.words}>{content}</div>}
      {contentList?.map(({ title: name, desc }) => (
        <p key={name} className={css.fact}>
          <span>{decodeUriText(name)}　</span>
          <span>{decodeUriText(desc)}</span>
        </p>
      ))}
      {subContent && <p>{subContent}</p>}
      {checkboxText && (
        <Checkbox
          mt="sm"
          label={checkboxText}
          onChange={({ currentTarget }) => {
            if (checkboxStorageKey) localStore.set(checkboxStorageKey, currentTarget.checked);
          }}
        />
      )}
    </div>
  );
}

/** Whether the dialog warns, asks or tells. */
function Sign({ options: { danger, showCancel, titleIcon } }: { options: ConfirmOptions }) {
  const Icon = danger ? WarningIcon : showCancel && !titleIcon ? QuestionIcon : InfoIcon;
  return (
    <i>
      <Icon size={24} weight="fill" />
    </i>
  );
}

function Buttons({ options, onAnswer }: Parameters<typeof ConfirmDialog>[0]) {
  const size = options.contentIcon ? "lg" : "sm";
  return (
    <footer>
      {options.showCancel && (
        <Button size={size} onClick={() => onAnswer(DialogResult.cancel)}>
          {options.cancelText || "取消"}
        </Button>
      )}
      {options.showOk !== false && (
        <Button
          size={size}
          {...(options.danger
            ? { variant: "light", color: "red" }
            : { variant: "filled", "data-autofocus": true })}
          onClick={() => onAnswer(DialogResult.confirm)}
        >
          {options.okText || "确定"}
        </Button>
      )}
    </footer>
  );
}

/** In a field of one line; while Chinese is being composed the key belongs to that. */
function isLine({ target, nativeEvent }: KeyboardEvent): boolean {
  return (
    target instanceof HTMLInputElement &&
    !["checkbox", "radio", "button"].includes(target.type) &&
    !nativeEvent.isComposing
  );
}

/** Whole seconds running down from when it was asked; less than two need no telling. */
function Countdown(props: { time: number; from: number | undefined; text: string; onEnd(): void }) {
  const total = Math.floor(props.time);
  const [ends] = useState(() => (props.from ?? Date.now()) + total * 1000);
  const [left, setLeft] = useState(() => secondsUntil(ends));
  const end = useEffectEvent(props.onEnd);
  useEffect(() => {
    if (total < 2) return undefined;
    const count = () => {
      const seconds = secondsUntil(ends);
      setLeft(seconds);
      if (seconds > 0) return;
      clearInterval(timer);
      end();
    };
    const timer = setInterval(count, 1000);
    return () => clearInterval(timer);
  }, [total, ends]);
  if (total < 2 || left === 0) return null;
  const time = { hours: Math.floor(left / 3600), minutes: Math.floor(left / 60) % 60 };
  return (
    <p className={css.countdown}>
      {formatDuration({ ...time, seconds: left % 60 })}
      {props.text}
    </p>
  );
}

function secondsUntil(time: number): number {
  return Math.max(Math.round((time - Date.now()) / 1000), 0);
}

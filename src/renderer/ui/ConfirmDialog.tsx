/*
 * Shows the confirm dialog that `dialogStore` currently holds and reports one `DialogResult`:
 * confirm, cancel or close. The options decide the layout: the height, whether the text reads from
 * the left, which sign goes with it and where a countdown stands. Buttons, the cross, keys and the
 * end of a countdown all lead to the same `onAnswer`, which passes the result to the store. The
 * countdown is reckoned from the moment the dialog was asked, not from when it was drawn.
 */
import { Button, Checkbox, Modal } from "@mantine/core";
import { InfoIcon, QuestionIcon, WarningIcon, XIcon } from "@phosphor-icons/react";
import { observer } from "mobx-react-lite";
import { Fragment, useEffect, useEffectEvent, useState } from "react";

import { DialogResult } from "#common/dialogResult.ts";
import { steadyNow } from "#common/steadyNow.ts";
import { decodeUriText } from "#common/text.ts";
import { formatDuration } from "#renderer/base/formats.ts";
import { localStore } from "#renderer/base/stores.ts";
import { type ConfirmOptions, dialogStore, DialogTitleIcon } from "#renderer/ui/dialogStore.ts";
import { IconButton } from "#renderer/ui/IconButton.tsx";

import css from "#renderer/ui/ConfirmDialog.module.css";

/** The page's confirm dialogs, one at a time. */
export const ConfirmDialogs = observer(function ConfirmDialogs() {
  // Another `timestamp` mounts a fresh dialog. `useTimeLeft` relies on that, because it fixes the
  // end of its countdown once per mount.
  const options = dialogStore.confirmData;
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
  const { closable = true, contentIcon, height = 0, danger, showFooter = true } = options;
  // Escape answers `close` in a closable dialog. In one that isn't, it answers `cancel`, and works
  // only if a cancel button is shown.
  const close = () => onAnswer(DialogResult.close);
  // At the end the time vanishes from the dialog; it is answered only with
  // `autoCloseWhenCountdownEnd`.
  const time = useTimeLeft(options.countdowntime ?? 0, askedAt, () => {
    if (options.autoCloseWhenCountdownEnd) close();
  });
  // A negative `height` means as tall as the content, 0 or none takes this usual minimum, and a
  // positive one is itself the minimum.
  const usual = contentIcon ? 400 : 280;
  const { width = contentIcon ? 560 : 360, over } = options;
  // `over` is the id of an element whose left edge and width the modal's frame takes over: from
  // 300 to 1100 for one that is 800 wide and starts at 300. If there is no such element, the frame
  // keeps its usual place.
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
        data-long={isLong(options) || undefined}
        data-fits={height < 0 || undefined}
        data-picture={!!contentIcon || undefined}
        data-danger={danger || undefined}
        data-narrow={width < 320 || undefined}
        style={{ minHeight: height < 0 ? undefined : height || usual }}
        onKeyDown={(event) => {
          // Confirms only from a single-line field. A focused button turns Enter into a click of
          // its own, so confirming here as well would answer twice, and in a textarea the key
          // starts a new line.
          if (event.key !== "Enter") return;
          // the key that opened the dialog is still held down
          if (event.repeat) event.preventDefault();
          else if (options.showOk !== false && isLine(event.target)) onAnswer(DialogResult.confirm);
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
        <Content options={options} time={time} />
        {showFooter && <Footer options={options} time={time} onAnswer={onAnswer} />}
      </div>
    </Modal>
  );
}

/** So many Chinese characters stand in two lines of a usual dialog. */
const TWO_LINES = 44;

/**
 * More than a sentence reads from the left: time or sign, title, words, facts. Less stands in the middle of
 * what the buttons leave, and so does what has a picture.
 */
function isLong(options: ConfirmOptions): boolean {
  // A string of 44 characters still stands in the middle, one of 45 reads from the left. Content
  // that isn't a string doesn't count as wordy, however long it is.
  const { content, contentIcon, height = 0, contentList, checkboxText, closable = true } = options;
  if (contentIcon) return false;
  const isWordy = typeof content === "string" && content.length > TWO_LINES;
  const hasMore =
    isWordy || contentList || checkboxText || options.countdowntime || options.showFooterRight;
  // A negative height or a missing cross is enough by itself, even with short words.
  return height < 0 || !closable || !!hasMore;
}

/** A time that brings something, or that must not run out, comes first; one that only closes the dialog does not. */
const isTimeFirst = ({ countdownText, closable = true }: ConfirmOptions) =>
  countdownText !== undefined || !closable;

/**
 * The markup puts its own space between the time and this text, hence the trim.
 */
const timeText = ({ countdownText = " 后自动关闭" }: ConfirmOptions) => countdownText.trim();

/** The first words lead, whether they are the title or the only sentence. */
function Content({ options, time }: { options: ConfirmOptions; time: string | undefined }) {
  const { title, content, contentIcon, contentList, subContent, height = 0 } = options;
  // Such a string becomes the heading and is then left out below, else it would appear twice.
  // Content that isn't a string stays below the heading's place even without a title.
  const isSentence = !title && typeof content === "string";
  // A time at the top also takes the place of the sign.
  const hasTime = time !== undefined && isTimeFirst(options);
  return (
    <div className={css.content}>
      {hasTime && (
        <p className={css.countdown} data-costs={options.closable === false || undefined}>
          <b>{time}</b> {timeText(options)}
        </p>
      )}
      {contentIcon && <img src={contentIcon} alt="" />}
      {!contentIcon && height >= 0 && !hasTime && <Sign options={options} />}
      {(title || isSentence) && <h2>{title || content}</h2>}
      {!isSentence && content && <div className={css.words}>{content}</div>}
      {contentList && (
        <dl>
          {contentList.map(({ title: name, desc }) => (
            <Fragment key={name}>
              <dt>{decodeUriText(name)}</dt>
              <dd>{decodeUriText(desc)}</dd>
            </Fragment>
          ))}
        </dl>
      )}
      {subContent && <p>{subContent}</p>}
    </div>
  );
}

/** Whether the dialog warns, asks or tells. */
function Sign({ options: { danger, showCancel, titleIcon } }: { options: ConfirmOptions }) {
  const warns = titleIcon === DialogTitleIcon.WARN;
  // Danger or `WARN` gives the warning sign, a cancel button without a title icon the question
  // mark, and the rest the info sign. `data-warns` marks `WARN` alone, not danger.
  const Icon = danger || warns ? WarningIcon : showCancel && !titleIcon ? QuestionIcon : InfoIcon;
  return (
    <i data-warns={warns || undefined}>
      <Icon size={24} weight="fill" />
    </i>
  );
}

function Footer(props: {
  options: ConfirmOptions;
  time: string | undefined;
  onAnswer(result: DialogResult): void;
}) {
  // `Content` and this footer test `isTimeFirst` in opposite ways, so at most one of them shows
  // the time. In a dangerous dialog the confirm button doesn't ask for the first focus; the cross
  // does, so that a hasty Enter doesn't confirm.
  const { options, time, onAnswer } = props;
  // The tick is stored at each change, whatever the answer turns out to be; without a key it isn't
  // kept.
  const { checkboxText, checkboxStorageKey } = options;
  const size = options.contentIcon ? "lg" : "sm";
  return (
    <footer>
      {checkboxText && (
        <Checkbox
          className="grow"
          label={checkboxText}
          onChange={({ currentTarget }) => {
            if (checkboxStorageKey) localStore.set(checkboxStorageKey, currentTarget.checked);
          }}
        />
      )}
      {time !== undefined && !isTimeFirst(options) && (
        <span className="label grow">
          {time} {timeText(options)}
        </span>
      )}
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

/**
 * Checkboxes and radios are `input` elements, too, but nobody types a line there, so Enter on them
 * must not confirm.
 */
const isLine = (field: EventTarget) =>
  field instanceof HTMLInputElement && !["checkbox", "radio", "button"].includes(field.type);

/** Whole seconds running down from when it was asked; less than two need no telling. */
function useTimeLeft(time: number, from: number | undefined, onEnd: () => void) {
  const total = Math.floor(time);
  // Fixed at mounting. With 10 seconds asked for 3 seconds ago, the count starts at 7; without
  // `from` it starts in full.
  const [ends] = useState(() => (from ?? steadyNow()) + total * 1000);
  const [left, setLeft] = useState(() => secondsUntil(ends));
  // Calls the newest `onEnd` without being a dependency, so a redraw doesn't restart the interval.
  const end = useEffectEvent(onEnd);
  useEffect(() => {
    // A dialog without a countdown arrives with 0: no timer starts, and `onEnd` isn't called.
    if (total < 2) return undefined;
    // Reads the clock at each tick instead of subtracting one, so late or skipped ticks don't
    // stretch the countdown. The interval is cleared before `end` runs, so that it isn't called
    // again a second later.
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
  if (total < 2 || left === 0) return undefined;
  // 3725 seconds give 1 hour, 62 % 60 = 2 minutes and 5 seconds.
  const hours = Math.floor(left / 3600);
  return formatDuration({ hours, minutes: Math.floor(left / 60) % 60, seconds: left % 60 });
}

/**
 * Rounding hides small delays: with 8.98 seconds left it says 9, where rounding down would skip to
 * 8. A time already past gives 0, not a negative number.
 */
function secondsUntil(time: number): number {
  return Math.max(Math.round((time - steadyNow()) / 1000), 0);
}

import {
  type DetectedException,
  ExceptionActionType,
  ExceptionDetectType,
  ExceptionTipType,
  TipLevel,
} from "#common/exceptions.ts";
import { isSameString, textOf } from "#common/text.ts";
import type { WindowType } from "#common/windowType.ts";
import type { DuringLiveTip } from "#renderer/diagnosis/detectConfig.ts";
import { exceptionDetectDefaults } from "#renderer/diagnosis/exceptionDetectDefaults.ts";

export const windowTypeOfException = (type: unknown): WindowType | undefined =>
  exceptionDetectDefaults.windows.find(([, types]) =>
    types.some((known) => isSameString(known, type)),
  )?.[0];

export const isCustomException = ({ type }: DetectedException): boolean =>
  isSameString(type, ExceptionDetectType.LOW_QUALITY);

const isUnique = ({ data }: DetectedException) => isSameString(data?.unique ?? true, true);

/** Whether two say the same to the host. Kinds of one group count as one. */
export function isSameTip(a: DetectedException, b: DetectedException): boolean {
  const [one, other] = [textOf(a.data?.tips_type), textOf(b.data?.tips_type)];
  const isOneGroup = exceptionDetectDefaults.sameTips.some((group) =>
    [one, other].every((tip) => group.some((known) => textOf(known) === tip)),
  );
  return (
    isUnique(a) &&
    isUnique(b) &&
    (one === other || isOneGroup) &&
    isSameString(a.data?.args?.names, b.data?.args?.names)
  );
}

const holds = (disabled: readonly unknown[], type: unknown) =>
  disabled.some((known) => Number(known) === Number(type ?? 0));

/** The name of the button that a tip gets, if it gets one. */
export function tipActionOf(
  { data }: DetectedException,
  tipConfigMap: Readonly<Partial<Record<string, Pick<DuringLiveTip, "actionType">>>>,
  disableDetectionActions: readonly unknown[],
  disableAutoOptimizeActions: readonly unknown[],
): { name: string } | undefined {
  const actionType = tipConfigMap[textOf(data?.tips_type ?? ExceptionTipType.NULL)]?.actionType;
  if (actionType === undefined || holds(disableDetectionActions, actionType)) return undefined;
  if (isSameString(actionType, ExceptionActionType.AUTO_OPTIMIZE)) {
    const actions = data?.args?.actions;
    if (!Array.isArray(actions) || actions.length === 0) return undefined;
    if (actions.some(({ type }) => holds(disableAutoOptimizeActions, type))) return undefined;
  }
  const name = exceptionDetectDefaults.buttonNames[textOf(actionType)];
  return name === undefined ? undefined : { name };
}

/** What the service says about the stream's quality brings its own words. */
export function customTipConfig(exception: DetectedException): DuringLiveTip | undefined {
  if (!isCustomException(exception)) return undefined;
  const {
    tips_type: type = ExceptionTipType.NULL,
    title = "",
    desc = "",
    tags = [],
  } = exception.data ?? {};
  return {
    type,
    title,
    desc,
    tags,
    showInStatusBar: true,
    statusBarDesc: title,
    tipLevel: TipLevel.WARN,
    actionType: ExceptionActionType.AUTO_OPTIMIZE,
    dialogConfig: { type: "toast", level: TipLevel.WARN, content: title, enableAction: true },
  };
}

const linkOf = ({ data }: DetectedException) =>
  data?.args?.actions?.[0]?.param as { actionLabel?: string; url?: string } | undefined;

/** The service says more about it on a page of its own. */
export const hasPage = (exception: DetectedException): boolean => Boolean(linkOf(exception)?.url);

export function customActionLabel(exception: DetectedException): { name: string } | undefined {
  if (!isCustomException(exception)) return undefined;
  return { name: linkOf(exception)?.actionLabel || "查看详情" };
}

import { Button } from "@mantine/core";
import {
  DesktopTowerIcon,
  type Icon,
  SpeakerHighIcon,
  StackIcon,
  VideoCameraIcon,
  WifiHighIcon,
} from "@phosphor-icons/react";
import { observer } from "mobx-react-lite";
import { useEffect, useRef, useState } from "react";

import {
  type DetectFinding,
  DiagnosisCategory,
  DiagnosisSolutionAction as Action,
  DiagnosisState,
} from "#common/diagnosis.ts";
import { isSameString, textOf } from "#common/text.ts";
import { diagnosisStore, finishSoon, startOnce } from "#pages/roomStatus/diagnosisStore.ts";
import { newestDriver } from "#pages/roomStatus/driverCheck.ts";
import { detectConfig, roomStatusStore } from "#pages/roomStatus/roomStatusStore.ts";
import { marks, workbench } from "#pages/roomStatus/workbench.ts";
import { openExternal } from "#renderer/base/openExternal.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { liveDiagnosisDefaults } from "#renderer/diagnosis/liveDiagnosisDefaults.ts";
import { withNames } from "#renderer/diagnosis/tipWords.ts";
import { Cut } from "#renderer/ui/Cut.tsx";
import { toast } from "#renderer/ui/toast.tsx";
import { Sign } from "#renderer/ui/Verdict.tsx";
import { monitorHolder, TrackEventType } from "#telemetry/monitorHolder.ts";

import css from "#pages/roomStatus/Diagnosis.module.css";

const icons: Record<DiagnosisCategory, Icon> = {
  [DiagnosisCategory.DEVICE]: DesktopTowerIcon,
  [DiagnosisCategory.SOURCE]: StackIcon,
  [DiagnosisCategory.AUDIO]: SpeakerHighIcon,
  [DiagnosisCategory.NETWORK]: WifiHighIcon,
  [DiagnosisCategory.VIDEO]: VideoCameraIcon,
};

const heads: Record<DiagnosisState, readonly [label: string, button: string]> = {
  [DiagnosisState.INIT]: ["一键检测", "开始检测"],
  [DiagnosisState.RUNNING]: ["检测中...", "停止检测"],
  [DiagnosisState.EXCELLENT]: ["状态良好", "重新检测"],
  [DiagnosisState.ERROR]: ["个问题", "重新检测"],
  [DiagnosisState.STOPPED]: ["检测已停止", "重新检测"],
};

/** Everything is examined at the host's wish: what is wrong, and what mends it. */
export const Diagnosis = observer(function Diagnosis() {
  const { status, order, exceptionCount, findingsOf } = diagnosisStore;
  const { gpuName = "" } = roomStatusStore.figures ?? {};
  const [label, button] = heads[status];
  const isRunning = status === DiagnosisState.RUNNING;
  useEffect(() => {
    monitorHolder.monitor?.sendEvent("zdv_room_status_tab_EXP", {
      et: TrackEventType.EXP,
      tabType: "before-live-detect",
    });
  }, []);
  useEffect(() => void newestDriver(gpuName), [gpuName]); // ready when it is asked for
  return (
    <>
      <header className={css.head}>
        <h2 className="grow">
          {status === DiagnosisState.ERROR && <strong>{exceptionCount}</strong>}
          {label}
        </h2>
        <Button
          variant={status === DiagnosisState.INIT ? "filled" : "default"}
          onClick={() => (isRunning ? finishSoon(true) : startOnce())}
          {...marks("before-live-detect__toggle", undefined, button)}
        >
          {button}
        </Button>
      </header>
      <ol className={css.categories}>
        {order.map((category) => (
          <Category key={category} category={category} />
        ))}
      </ol>
      <ul className={css.findings}>
        {order.flatMap((category) =>
          findingsOf(category).map((finding, index) => (
            <Finding key={`${category} ${index}`} category={category} finding={finding} />
          )),
        )}
      </ul>
    </>
  );
});

const Category = observer(function Category({ category }: { category: DiagnosisCategory }) {
  const Glyph = icons[category];
  return (
    <li>
      <Glyph size={24} />
      {liveDiagnosisDefaults.categoryNames[category]}
      <CategoryState category={category} />
    </li>
  );
});

const CategoryState = observer(function CategoryState(props: { category: DiagnosisCategory }) {
  const { category } = props;
  const { status, order, current, results, findingsOf } = diagnosisStore;
  if (status === DiagnosisState.INIT) return null;
  if (status === DiagnosisState.RUNNING && current !== undefined) {
    if (current === category) return <span data-level="now">检测中...</span>;
    if (order.indexOf(category) > order.indexOf(current)) return <span>待检测</span>;
  }
  if (!results.has(category)) return <span>未检测</span>;
  const count = findingsOf(category).length;
  const level = count > 0 ? "warn" : "ok";
  return (
    <span data-level={level}>
      <Sign level={level} size={14} />
      {count > 0 ? `${count}个问题` : "状态良好"}
    </span>
  );
});

/** These show the host where he can mend it himself. */
const shows: readonly unknown[] = [
  Action.OPEN_TASK_MGR,
  Action.OPEN_BATTERY_SETTING,
  Action.OPEN_FILE_MGR,
  Action.OPEN_PROXY_SETTING,
  Action.OPEN_CAMERA_SETTING,
  Action.OPEN_FILE_MRG_WITH_PATH,
  Action.OPEN_SOURCE_SETTING,
  Action.OPEN_VOL_CONTROL,
  Action.OPEN_DRIVER_DOWNLOAD_PAGE,
  Action.OPEN_LINK,
];

/** Milliseconds: whoever presses twice means it once, for each finding. */
const ONE_PRESS = 2000;

const Finding = observer(function Finding(props: {
  category: DiagnosisCategory;
  finding: DetectFinding;
}) {
  const { category, finding } = props;
  const Glyph = icons[category];
  const { regex, tipConfigMap } = detectConfig.beforeLiveDetectConfig ?? {};
  const tip = tipConfigMap?.[textOf(finding.tipType)];
  const words = withNames(tip?.desc, finding.args?.names, regex);
  const fix = finding.args?.actions?.[0]?.actionType || tip?.actionType;
  const isShown = shows.some((action) => isSameString(action, fix));
  // the engine says later what became of its own
  const isDoneAtOnce = liveDiagnosisDefaults.clientActions.some((one) => isSameString(one, fix));
  const [mended, setMended] = useState<DetectFinding>();
  const isMended = mended === finding && isDoneAtOnce && !isShown;
  const last = useRef<{ finding: DetectFinding; time: number }>(undefined);
  const press = () => {
    const time = performance.now();
    const isAgain = last.current?.finding === finding && time - last.current.time < ONE_PRESS;
    if (isAgain) return;
    last.current = { finding, time };
    void mend(finding, tip?.actionType).then(setMended);
  };
  return (
    <li>
      <Glyph size={20} />
      <div className="grow">
        <strong className="cut">{tip?.title}</strong>
        <p>
          <Cut>{words}</Cut>
        </p>
      </div>
      {Boolean(tip?.actionType) && (
        <Button
          variant="light"
          disabled={isMended}
          onClick={press}
          {...marks("before-live-detect__fix")}
        >
          {isMended ? "已优化" : isShown ? "查看详情" : "一键优化"}
        </Button>
      )}
    </li>
  );
});

/** Gives the finding when it is mended: the same once more would take the next step. */
async function mend(
  finding: DetectFinding,
  actionType: unknown,
): Promise<DetectFinding | undefined> {
  const { tipType } = finding;
  monitorHolder.monitor?.sendEvent("zdv_before_live_detect_action_CLK", {
    et: TrackEventType.CLK,
    actionType,
    tipType,
    version: 1,
  });
  if (isSameString(actionType, Action.OPEN_DRIVER_DOWNLOAD_PAGE)) {
    const driver = await newestDriver(roomStatusStore.figures?.gpuName ?? "");
    if (driver?.downloadUrl) {
      openExternal(driver.downloadUrl);
      return undefined;
    }
  }
  try {
    const { success } = await workbench.ask("BEFORE_LIVE_DETECT_OPTIMIZE", finding);
    return success ? finding : undefined;
  } catch (error) {
    rendererLogger.error("[before-live-detect]optimize", error);
    toast.error("操作失败，请重试");
    return undefined;
  }
}

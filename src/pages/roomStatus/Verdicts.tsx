/*
 * Holds the network, performance and driver panels, each of which turns the newest figures into
 * one verdict. Network looks its state up in a table, Performance reads a JSON list of degrade
 * steps, and Driver asks checkDriver asynchronously. Performance also offers buttons that switch
 * costly effects off through the workbench and then clear the matching flag in roomStatusStore. A
 * panel without usable data shows an empty picture, except Performance, which then reports a good
 * state.
 */
import { Anchor, Button } from "@mantine/core";
import { CellSignalFullIcon, GaugeIcon, GraphicsCardIcon } from "@phosphor-icons/react";
import { observer } from "mobx-react-lite";
import { useEffect, useState } from "react";

import { IpcChannel } from "#common/ipcChannel.ts";
import { settings } from "#common/settings.ts";
import { StoreKey } from "#common/storeKey.ts";
import { NetworkState } from "#common/stream.ts";
import { isSameString } from "#common/text.ts";
import { checkDriver, type DriverVerdict } from "#pages/roomStatus/driverCheck.ts";
import { roomStatusStore } from "#pages/roomStatus/roomStatusStore.ts";
import { marks, workbench } from "#pages/roomStatus/workbench.ts";
import { safeJsonParse } from "#renderer/base/json.ts";
import { openExternal } from "#renderer/base/openExternal.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { recordBlurAiClose, recordMakeupClose } from "#renderer/base/usageRecords.ts";
import { Empty } from "#renderer/ui/Empty.tsx";
import { toast } from "#renderer/ui/toast.tsx";
import { type Level, Verdict } from "#renderer/ui/Verdict.tsx";
import type { DegradeEntry } from "#windows/roomStatus.ts";

import css from "#pages/roomStatus/Verdicts.module.css";

const GOOD_NETWORK = "当前网络状态良好，请保持连接";
/**
 * A state without an entry gives undefined, which Network shows as no status.
 */
const networks: Partial<Record<string, readonly [Level, title: string, grade: string]>> = {
  [NetworkState.OVLIVE_NETWORK_GOOD]: ["ok", GOOD_NETWORK, "优"],
  [NetworkState.OVLIVE_NETWORK_NORMAL]: ["ok", GOOD_NETWORK, "中"],
  [NetworkState.OVLIVE_NETWORK_BAD]: ["danger", "当前网络状态不佳，请检测您的网络连接", "差"],
};

export const Network = observer(function Network() {
  // Before the first figures the key is the text "undefined", which has no entry either.
  const verdict = networks[String(roomStatusStore.figures?.netWorkState)];
  if (!verdict) return <Empty sign={CellSignalFullIcon}>暂无网络状态</Empty>;
  const [level, title, grade] = verdict;
  return (
    <Verdict level={level} icon={CellSignalFullIcon} title={title} detail={`显示等级：${grade}`} />
  );
});

/** How the stream was lightened since it began, and what the host can switch off himself. */
export const Performance = observer(function Performance() {
  const { figures } = roomStatusStore;
  // Anything that does not parse to an array counts as no steps at all.
  const steps = safeJsonParse(figures?.performanceControlInfo ?? "");
  // A plain truthiness test would also let the text "false" through, hence the comparison with
  // true.
  const applied = (Array.isArray(steps) ? (steps as DegradeEntry[]) : []).filter(({ enable }) =>
    isSameString(enable, true),
  );
  // The last applied step is the present state. With steps A, B and C applied, C gives the title
  // while A and B are listed below as history, in that order.
  const current = applied.at(-1);
  if (!current) return <Verdict level="ok" icon={GaugeIcon} title="当前性能状态良好，可正常直播" />;
  // The presence of the field decides about the link, not its size: 0 shows it too.
  const { minFpsForCamera } = current.perf ?? {};
  const link = minFpsForCamera !== undefined && (
    <Anchor onClick={() => openExternal(`${settings.documentsAddress}/devices`)}>
      《设备推荐白皮书》
    </Anchor>
  );
  return (
    <Verdict level="warn" icon={GaugeIcon} title={current.tooltip} detail={link}>
      <Features perf={current.perf} />
      {applied.length > 1 && (
        <section className={css.past}>
          <h2>历史状态</h2>
          {applied.slice(0, -1).map(({ tooltip }, index) => (
            <p key={index}>{tooltip}</p>
          ))}
        </section>
      )}
    </Verdict>
  );
});

/** The costly effects that are on. */
const Features = observer(function Features({ perf }: { perf: DegradeEntry["perf"] | undefined }) {
  // A row needs both: the current step asks for the effect to be closed, and the effect is still
  // marked as on. forgetEffect clears the second condition, so a row goes away after its button
  // was used.
  const { effects } = roomStatusStore;
  const hasMakeup = isSameString(perf?.closeMeizhuang, true) && effects.isOpenCameraMeiZhuang;
  const hasSmoothing = isSameString(perf?.closeBlurAI, true) && effects.isOpenBlurAI;
  // Returning null avoids an empty list element in the verdict.
  if (!hasMakeup && !hasSmoothing) return null;
  return (
    <ul className={css.features}>
      {hasMakeup && (
        <li>
          <span className="grow">美妆功能</span>
          <Button
            size="xs"
            onClick={closeMakeup}
            {...marks("performance__liJiGuanBi", "liJiGuanBi", "立即关闭")}
          >
            立即关闭
          </Button>
        </li>
      )}
      {hasSmoothing && (
        <li>
          <span className="grow">AI磨皮功能</span>
          <Button
            size="xs"
            onClick={closeSmoothing}
            {...marks("performance__liJiQieHuan", "liJiQieHuan", "立即切换")}
          >
            立即切换
          </Button>
        </li>
      )}
    </ul>
  );
});

/**
 * The workbench gets the new setting together with the action name. Clearing the flag afterwards
 * removes the row, so the same request can't be clicked again from here.
 */
function closeMakeup(): void {
  workbench.say(IpcChannel.EVENT_PERFORMANCE_CONTROL, {
    setting: { MakeUpMaterialID: "", MakeUpMaterialPath: "" },
    action: "closeMeizhuang",
  });
  roomStatusStore.forgetEffect("isOpenCameraMeiZhuang");
  toast.success("美妆功能已关闭");
  recordMakeupClose();
}

function closeSmoothing(): void {
  // While this setting is on, the switch is refused before anything is sent. The flag stays set,
  // so the row remains and the host can try again later.
  if (localStore.isOn(StoreKey.NO_FILTER_ON_PRODUCT)) {
    toast.error("您已开启商品无滤镜，滤镜功能暂不可用，可去直播设置关闭后再调整");
    return;
  }
  workbench.say(IpcChannel.EVENT_PERFORMANCE_CONTROL, {
    setting: { blurAlphaType: 0 },
    action: "closeBlurAI",
  });
  roomStatusStore.forgetEffect("isOpenBlurAI");
  toast.success("已切换成普通磨皮");
  recordBlurAiClose();
}

export const Driver = observer(function Driver() {
  // Until figures arrive both texts are empty. checkDriver then answers undefined without asking
  // the service.
  const { gpuName = "", gpuDriverVersion = "" } = roomStatusStore.figures ?? {};
  // Three cases: undefined while the first check runs, null when it found nothing to compare,
  // otherwise the verdict.
  const [verdict, setVerdict] = useState<DriverVerdict | null>();
  // The effect depends on the two texts rather than on the figures object, so new figures for the
  // same adapter and driver start no new check.
  useEffect(() => {
    // Each run has its own flag. If the adapter changes during a check, the cleanup lowers the old
    // flag and the late answer is dropped instead of overwriting the newer one.
    let isWanted = true;
    rendererLogger.info("[Driver]render", gpuName);
    void checkDriver(gpuName, gpuDriverVersion).then((found) => {
      // The undefined of checkDriver becomes null here, because undefined already means that no
      // answer has come.
      if (isWanted) setVerdict(found ?? null);
    });
    return () => {
      isWanted = false;
    };
  }, [gpuName, gpuDriverVersion]);
  // Nothing is drawn while the first check runs; the empty picture appears only for null.
  if (!verdict)
    return (
      verdict === null && (
        <Empty sign={GraphicsCardIcon}>
          {gpuName ? `暂无“${gpuName}”的驱动信息` : "没有需要检测的显卡"}
        </Empty>
      )
    );
  // The default address applies when the service gave no download address of its own.
  const { needUpdate, downloadUrl = `${settings.documentsAddress}/graphics-driver` } = verdict;
  return (
    <Verdict
      level={needUpdate ? "danger" : "ok"}
      icon={GraphicsCardIcon}
      title={
        needUpdate
          ? "你的显卡驱动版本过低，为避免保障您的正常直播，请根据指引升级驱动程序"
          : "当前性能良好，可正常直播"
      }
    >
      <dl className={css.facts}>
        <dt>显卡型号</dt>
        <dd>{gpuName}</dd>
        <dt>当前驱动版本</dt>
        <dd>{gpuDriverVersion}</dd>
      </dl>
      {needUpdate && (
        <Button
          variant="filled"
          onClick={() => openExternal(downloadUrl)}
          {...marks("driver__shengJiQuDong", "shengJiQuDong", "升级驱动")}
        >
          升级驱动
        </Button>
      )}
    </Verdict>
  );
});

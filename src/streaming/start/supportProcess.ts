import { MachineChannel } from "#common/mainChannels.ts";
import { StoreKey } from "#common/storeKey.ts";
import type { SettingKey } from "#common/stores.ts";
import { textOf } from "#common/text.ts";
import { askMain } from "#renderer/base/mainProcess.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { localStore } from "#renderer/base/stores.ts";
import { HealthProcessType, askSupport, startHealthReport } from "#telemetry/healthReport.ts";

const port = () => localStore.get(StoreKey.SUPPORT_SERVER_PORT);
const text = (key: SettingKey) => textOf(localStore.get(key));

/**
 * Once there is a support process, tells it who is signed in, and that this page is alive. Returns what
 * ends that.
 */
export function reportToSupport(): () => void {
  let endReport: (() => void) | undefined;
  let isOver = false;
  const begin = async () => {
    tellIdentity();
    if (endReport) return;
    endReport = () => {};
    const pid = await askMain(MachineChannel.PAGE_PROCESS);
    if (pid === undefined || isOver) return;
    await farewell(); // to the page that stood here before and has crashed
    const { STREAMING } = HealthProcessType;
    if (!isOver) endReport = startHealthReport({ type: STREAMING, pid, port, log: rendererLogger });
  };
  const start = () =>
    void begin().catch((error: unknown) => rendererLogger.error("[healthReport error]", error));
  const endWatch = localStore.onDidChange(StoreKey.SUPPORT_SERVER_PORT, (value) => {
    if (value) start();
  });
  if (port()) start();
  return () => {
    isOver = true;
    endWatch();
    if (!endReport) return;
    endReport();
    void farewell();
  };
}

async function farewell(): Promise<void> {
  const query = { type: HealthProcessType.STREAMING };
  if (!port()) return;
  await askSupport({ port: port(), path: "/healthReport", query, method: "DELETE" }).catch(
    (error: Error) => rendererLogger.info("[healthReportPreDestory error]", error.message),
  );
}

function tellIdentity(): void {
  const query = {
    APP_VERSION: text(StoreKey.APP_VERSION),
    APP_PLATFORM: text(StoreKey.APP_PLATFORM),
    LOGIN_ID: text(StoreKey.LOGIN_ID),
    LOGIN_NAME: text(StoreKey.LOGIN_NAME),
    NET_ENV: localStore.isOn(StoreKey.IS_QST_NET) ? "inner" : "outer",
    LOCAL_LOG_SIZE: text(StoreKey.LOG_LIMIT_SIZE),
  };
  askSupport({ port: port(), path: "/reset-vexo-config", query }).catch((error: Error) =>
    rendererLogger.info("[resetSupportVexoConfig error]", error.message),
  );
}

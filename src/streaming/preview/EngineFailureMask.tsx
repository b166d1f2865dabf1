import { computed } from "mobx";
import { observer } from "mobx-react-lite";

import { IpcChannel } from "#common/ipcChannel.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";
import { Failed } from "#renderer/ui/Empty.tsx";
import { running } from "#streaming/sdk/programme.ts";
import { engineFailures } from "#streaming/state/engineFailure.ts";

import css from "#streaming/preview/Preview.module.css";

const failure = computed(() => engineFailures[running().engineState]);

/** Over a picture that stands still, or never came, because no engine works. The next one takes it away. */
export const EngineFailureMask = observer(function EngineFailureMask() {
  const why = failure.get();
  if (!why) return null;
  return (
    <div className={css.failure} role="alert" data-over-preview>
      <Failed onRetry={() => tellMain(IpcChannel.APP_RELAUNCH)} retry="重启">
        {why}
      </Failed>
    </div>
  );
});

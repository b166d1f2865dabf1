import { CreateSource } from "#pages/createSource/CreateSource.tsx";
import { openPage } from "#renderer/ui/openPage.tsx";
import { recordAnalytics } from "#telemetry/pageAnalytics.ts";

openPage(<CreateSource />);
for (const shown of ["daojishi", "huandengpian"])
  recordAnalytics(`/orvessalive-ZDV.tuiliuxiangqing-yuansushiyong.${shown}`, {}, false);

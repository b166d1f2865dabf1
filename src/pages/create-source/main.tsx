import { CreateSource } from "#pages/create-source/CreateSource.tsx";
import { mount } from "#renderer/ui/mount.tsx";
import { recordAnalytics } from "#telemetry/pageAnalytics.ts";

mount(<CreateSource />);
for (const shown of ["daojishi", "huandengpian"])
  recordAnalytics(`/orvessalive-ZDV.tuiliuxiangqing-yuansushiyong.${shown}`, {}, false);

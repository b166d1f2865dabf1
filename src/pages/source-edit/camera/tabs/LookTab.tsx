import { observer } from "mobx-react-lite";

import { CLUT_FILTER } from "#common/filters/filterTypes.ts";
import { useSourceEdit } from "#pages/source-edit/sourceEditStore.ts";
import { Empty } from "#renderer/ui/Empty.tsx";
import { NotYet } from "#renderer/ui/NotYet.tsx";

/** The colours of the whole picture. */
export const LookTab = observer(function LookTab() {
  const filter = useSourceEdit().filterOf(CLUT_FILTER);
  if (!filter) return <Empty>滤镜创建失败，请删除并重建摄像头元素</Empty>;
  return <NotYet name="滤镜设置" />;
});

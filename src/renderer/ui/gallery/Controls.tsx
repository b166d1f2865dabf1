import { WindowType } from "#common/windowType.ts";
import face from "#renderer/ui/art/face.svg";
import { CommonHeader } from "#renderer/ui/CommonHeader.tsx";
import { CommonModalHeader } from "#renderer/ui/CommonModalHeader.tsx";
import { Fields } from "#renderer/ui/gallery/Fields.tsx";
import { Presses } from "#renderer/ui/gallery/Presses.tsx";
import { Signals } from "#renderer/ui/gallery/Signals.tsx";
import { Words } from "#renderer/ui/gallery/Words.tsx";
import { toast } from "#renderer/ui/toast.tsx";

import css from "#renderer/ui/gallery/Controls.module.css";

const user = {
  userId: "2207735106",
  userNick: "阿禾的青瓷铺",
  userAvatar: face,
  getAnchorInfo: () => Promise.resolve(),
  logout: () => toast.info("退出当前账号"),
};

/** Every control that windows are built from, in its states: one look at how they go together. */
export function Controls() {
  return (
    <div className="window">
      <CommonHeader type={WindowType.STREAMING} user={user} />
      <CommonModalHeader title="摄像头设置" subTitle="讲解 / 主机位 ZV-E10" enableMaxmize />
      <main className={css.sheet}>
        <Signals />
        <Presses />
        <Fields />
        <Words />
      </main>
    </div>
  );
}

import { observer } from "mobx-react-lite";

import { GiftAlphaVideoType } from "#streaming/state/giftKinds.ts";
import { useStore } from "#streaming/state/rootStore.tsx";

import css from "#streaming/live/gifts/GiftCaption.module.css";

/** Who has given what, beside the picture over which the gift's film plays. */
export const GiftCaption = observer(function GiftCaption() {
  const { currentGift, giftAlphaVideoType } = useStore().giftStore;
  if (!currentGift || giftAlphaVideoType !== GiftAlphaVideoType.PREVIEW) return null;
  const { nickName, giftName, giftCount } = currentGift;
  return (
    <p className={css.caption}>
      <b className="cut">{nickName}</b>
      <span>
        {" "}
        送出 {giftName} x {giftCount}
      </span>
    </p>
  );
});

import { observer } from "mobx-react-lite";
import { useEffect, useEffectEvent, useState } from "react";

import { useStore } from "#streaming/state/rootStore.tsx";

import css from "#streaming/live/DialogModal.module.css";

/** "3, 2, 1" over a picture, before viewers see it. */
export const StartCountdown = observer(function StartCountdown() {
  const { dialog } = useStore();
  return dialog.countdowntimeData && <Counter onEnd={dialog.countdownFinished} />;
});

function Counter({ onEnd }: { onEnd: () => void }) {
  const [left, setLeft] = useState(3);
  const end = useEffectEvent(onEnd);
  useEffect(() => {
    const step = setTimeout(() => (left > 1 ? setLeft(left - 1) : end()), 1000);
    return () => clearTimeout(step);
  }, [left]);
  return (
    <div className={css.layer}>
      <b className={css.number}>{left}</b>
    </div>
  );
}

import room from "#renderer/ui/art/room.svg";

import css from "#streaming/preview/Preview.module.css";

/**
 * Behind the live picture, until it comes; `meanwhile` is read where that takes long. With the reason why there is none
 * it stands before it, the light down.
 */
export function WaitingRoom(props: { reason?: string; meanwhile?: string | undefined }) {
  const { reason, meanwhile } = props;
  const text = reason ?? meanwhile;
  return (
    <div className={css.empty} data-waits={reason === undefined ? "for-picture" : "for-host"}>
      <img src={room} alt="" />
      {text && <p>{text}</p>}
    </div>
  );
}

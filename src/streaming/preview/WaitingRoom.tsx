import room from "#renderer/ui/art/room.svg";

import css from "#streaming/preview/Preview.module.css";

/** Behind the live picture, until it comes. With the reason why there is none it stands before it, the light down. */
export function WaitingRoom({ reason }: { reason?: string }) {
  return (
    <div className={css.empty} data-waits={reason === undefined ? "for-picture" : "for-host"}>
      <img src={room} alt="" />
      {reason && <p>{reason}</p>}
    </div>
  );
}

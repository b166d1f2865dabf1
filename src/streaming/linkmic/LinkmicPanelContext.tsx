import { observer } from "mobx-react-lite";
import { useEffect } from "react";

import { LinkMicType } from "#common/linkmic.ts";
import { OnAirLine, type OnAirMark } from "#renderer/ui/OnAirSign.tsx";
import { GuestPictures } from "#streaming/linkmic/GuestPictures.tsx";
import { IncomingCallModal } from "#streaming/linkmic/IncomingCallModal.tsx";
import { LinkMicPanel } from "#streaming/linkmic/LinkMicPanel.tsx";
import { MultiPKPanel } from "#streaming/linkmic/MultiPKPanel.tsx";
import { onWholePixels } from "#streaming/state/linkmicLayout.ts";
import { useStore } from "#streaming/state/rootStore.tsx";

import css from "#streaming/linkmic/Linkmic.module.css";

/**
 * What a call lays over the preview: the one that comes in, or the guests of the one that runs, with what
 * the host can do. `onAir` marks the line round all that viewers see.
 */
export const LinkmicPanelContext = observer(function LinkmicPanelContext({
  onAir,
}: {
  onAir: OnAirMark;
}) {
  const { linkmic, dialog } = useStore();
  const { incomingCallInfo, showLinkmicPanel, linkmicType: type } = linkmic;
  const call = incomingCallInfo?.isTaken ? undefined : incomingCallInfo;
  useEffect(() => {
    dialog.hasOriginModal = call !== undefined;
    return () => {
      dialog.hasOriginModal = false;
    };
  }, [call, dialog]);
  if (call) return <IncomingCallModal key={String(call.ext["link_id"])} call={call} />;
  if (!showLinkmicPanel || type === undefined) return null;
  const { x, y, width, height } = onWholePixels(linkmic.linkmicTranslatedPreviewBox);
  const { width: column } = onWholePixels(linkmic.linkmicDisplayBox);
  const isContest = type === LinkMicType.BB_MULTI_PK;
  return (
    <>
      <div style={{ position: "absolute", left: x, top: y, width: width + column, height }}>
        <OnAirLine state={onAir} />
      </div>
      <div
        id="linkmicPanel"
        className={css.panel}
        style={{
          left: x,
          width: width + column,
          height: y + height + linkmic.selfControlBarHeight,
          gridTemplateRows: `${y}px ${height}px 1fr`,
          "--own": `${width}px`,
          "--column": `${column}px`,
        }}
      >
        <div className={css.frame}>
          <GuestPictures className={css.pictures!} />
        </div>
        {isContest ? <MultiPKPanel /> : <LinkMicPanel />}
      </div>
    </>
  );
});

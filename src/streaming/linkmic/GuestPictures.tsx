import { observer } from "mobx-react-lite";
import { useEffect, useRef } from "react";

import { RenderMode } from "#common/stream.ts";
import { followGuestSizes, placeGuests } from "#streaming/linkmic/guestScene.ts";
import { openDisplay } from "#streaming/state/openDisplay.ts";
import { useStore } from "#streaming/state/rootStore.tsx";

/** The live pictures of the guests, one below the other, beneath whatever stands on them. */
export const GuestPictures = observer(function GuestPictures({ className }: { className: string }) {
  const { linkmic } = useStore();
  const place = useRef<HTMLDivElement>(null);
  const { linkmicScene, linkmicDisplay, linkmicDisplayBox, linkmicPeersInfo } = linkmic;
  useEffect(() => {
    if (!place.current || !linkmicScene) return undefined;
    const mode = RenderMode.LINKMIC_RENDERING;
    const [display, close] = openDisplay(place.current, mode, linkmicScene);
    linkmic.linkmicDisplay = display;
    return () => {
      linkmic.linkmicDisplay = undefined;
      close();
    };
  }, [linkmic, linkmicScene]);
  useEffect(followGuestSizes, []);
  useEffect(placeGuests, [linkmicDisplay, linkmicDisplayBox, linkmicPeersInfo]);
  return <div ref={place} className={className} />;
});

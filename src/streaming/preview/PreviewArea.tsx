/*
 * Lays out the preview with its controls and notices, and ties the engine's displays to the page.
 * PreviewArea sets up page-wide listeners and measures where the pictures stand; it reports those
 * places to the main process and picks the form of the unheard notice from them. PreviewPicture
 * and OutputPicture each open an engine display on their own element and close it when they go.
 * Both put the displays on the shared streamSdk, and the preview's also goes to the streaming
 * store, so a closed display must be cleared from there as well.
 */
import { computed } from "mobx";
import { observer } from "mobx-react-lite";
import { useEffect, useRef, useState } from "react";

import { WORKBENCH_PLACES } from "#common/mainChannels.ts";
import { SceneMenuAction, SourceMenuAction } from "#common/sceneEditing.ts";
import { RenderMode } from "#common/stream.ts";
import { isSameString } from "#common/text.ts";
import { showLivePictures } from "#platform/media/client/livePictures.ts";
import type { MenuEntry } from "#platform/media/client/preview/contextMenu.ts";
import {
  DIRECTOR_CONTAINER_ID,
  PREVIEW_STAGE_ID,
  PREVIEW_WEBVIEW_LAYER_ID,
} from "#renderer/base/elementIds.ts";
import { tellMain } from "#renderer/base/mainProcess.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { OnAirLine } from "#renderer/ui/OnAirSign.tsx";
import { Unheard, type UnheardForm } from "#streaming/audio/Unheard.tsx";
import { PreviewViolationMask } from "#streaming/diagnostics/PreviewViolationMask.tsx";
import { snapshotNotice } from "#streaming/direction/goods/lightPublish.ts";
import { ContextMenu, type OpenMenu } from "#streaming/direction/layers/ContextMenu.tsx";
import {
  handleSceneMenuAction,
  handleSourceMenuAction,
} from "#streaming/direction/layers/menuActions.tsx";
import { relayoutLinkmicPanel } from "#streaming/linkmic/guestScene.ts";
import { LinkmicPanelContext } from "#streaming/linkmic/LinkmicPanelContext.tsx";
import { registerLinkmicCallbacks } from "#streaming/linkmic/roomEvents.ts";
import { GiftCaption } from "#streaming/live/gifts/GiftCaption.tsx";
import { StartCountdown } from "#streaming/live/StartCountdown.tsx";
import { controlLog } from "#streaming/preview/controlLog.ts";
import { takeDroppedFiles } from "#streaming/preview/droppedFiles.ts";
import { EmptyPreviewSourceChooser } from "#streaming/preview/EmptyPreviewSourceChooser.tsx";
import { EngineFailureMask } from "#streaming/preview/EngineFailureMask.tsx";
import { askForOverScreenLimit } from "#streaming/preview/overScreen.ts";
import { PreviewControls } from "#streaming/preview/PreviewControls.tsx";
import { followPreviewMouse } from "#streaming/preview/previewMouse.ts";
import { noteRenderDegrade } from "#streaming/preview/renderDegrade.ts";
import { bindPreviewShortcuts } from "#streaming/preview/shortcuts/previewShortcuts.ts";
import { WaitingRoom } from "#streaming/preview/WaitingRoom.tsx";
import { programme } from "#streaming/sdk/programme.ts";
import type { StreamSdk } from "#streaming/sdk/streamSdk.ts";
import { onWholePixels } from "#streaming/state/linkmicLayout.ts";
import { openDisplay } from "#streaming/state/openDisplay.ts";
import { useStore } from "#streaming/state/rootStore.tsx";
import { startedEngine } from "#streaming/state/startedEngine.ts";
import { streamWords } from "#streaming/state/streamWords.ts";

import css from "#streaming/preview/Preview.module.css";

/** As the engine composes the picture; the live decides it. */
const isLandscape = computed(() => isSameString(programme().stream["IsLandscape"], true));

/** The pictures: the scene that is arranged and, in director mode beside it, the one that viewers see. */
export const PreviewArea = observer(function PreviewArea() {
  const { streaming, linkmic } = useStore();
  const { isInDirectorMode } = streaming;
  const streamSdk = startedEngine();
  const isInCall = linkmic.showLinkmicPanel;
  // Runs once per mount. Each of the three calls gives back its own ending, and all are called on
  // unmount; a listener added here has to do the same. The question about the over-screen limit is
  // not waited for.
  useEffect(() => {
    const ends = [showLivePictures(), takeDroppedFiles(), bindPreviewShortcuts()];
    void askForOverScreenLimit();
    return () => {
      for (const end of ends) end();
    };
  }, []);
  // Callbacks belong to one engine, so another streamSdk gets them registered again.
  useEffect(() => {
    registerLinkmicCallbacks();
  }, [streamSdk]);

  const pictures = useRef<HTMLDivElement>(null);
  // Holds until the first measurement finds a picture.
  const [room, setRoom] = useState<UnheardForm>("tall");
  // Both flags are needed in the list. Director mode adds or removes a picture, and the set of
  // observed elements is fixed when the effect runs; the callback also closes over isInCall, which
  // decides what is reported as the pictures.
  useEffect(() => {
    if (!pictures.current) return undefined;
    const stage = pictures.current;
    const scenes = document.getElementById(DIRECTOR_CONTAINER_ID);
    // An observer also fires soon after it begins to observe, so the first places are reported
    // without any resizing.
    const size = new ResizeObserver(() => {
      relayoutLinkmicPanel();
      // The pictures are looked up anew each time. If none is there, the place is undefined and
      // the last form stays.
      const shown = placeOf(...picturesOn(stage));
      if (shown) setRoom(roomBeside(shown, stage.parentElement!.getBoundingClientRect()));
      // In a call the whole stage counts as the pictures, since the guests stand there beside the
      // preview.
      tellMain(WORKBENCH_PLACES, {
        pictures: isInCall ? placeOf(stage) : shown,
        scenes: placeOf(scenes),
        // what stands above and below the pictures
        profile: placeOf(stage.parentElement?.previousElementSibling),
        footer: placeOf(stage.parentElement?.nextElementSibling),
      });
    });
    // The pictures are watched besides the stage because they can change size while the stage
    // keeps its own, as when the ratio turns.
    for (const each of [stage, ...picturesOn(stage)]) size.observe(each);
    if (scenes) size.observe(scenes);
    return () => size.disconnect();
  }, [isInDirectorMode, isInCall]);

  return (
    <div className={css.stage}>
      <div
        ref={pictures}
        id={PREVIEW_STAGE_ID}
        className={css.pictures}
        style={{
          "--ratio": isLandscape.get() ? 16 / 9 : 9 / 16,
          "--share": isInDirectorMode ? "calc(50cqw - 16px)" : "100cqw",
        }}
      >
        <figure>
          {isInDirectorMode && <figcaption>预览画面</figcaption>}
          <PreviewPicture streamSdk={streamSdk} />
        </figure>
        <LinkmicPanelContext onAir={streamWords().frame} />
        <div id={PREVIEW_WEBVIEW_LAYER_ID} className={css.layer} />
        {isInDirectorMode && (
          <figure data-over-preview>
            <figcaption>直播画面</figcaption>
            <OutputPicture streamSdk={streamSdk} />
          </figure>
        )}
      </div>
      <PreviewControls />
      <div className={css.corner}>
        <GiftCaption />
        {!isInCall && <Unheard form={isInDirectorMode ? "short" : room} />}
      </div>
    </div>
  );
});

/** Nothing that is said beside the picture lies on it. */
function roomBeside(
  picture: { x: number; y: number; height: number },
  stage: DOMRect,
): UnheardForm {
  // The notice is tall if at least 240 px are free to the left of the picture. Otherwise the space
  // below decides: with the stage's bottom at 600 and the picture at y 20, a height of 500 leaves
  // 80 and gives "row", while 510 leaves 70 and gives "short".
  if (picture.x - stage.x >= 240) return "tall";
  return stage.bottom - picture.y - picture.height >= 76 ? "row" : "short";
}

/**
 * Finds the preview and, in director mode, the output too, as both carry this class. A further
 * element with it would widen the reported place and take part in the choice of the notice's form.
 */
const picturesOn = (stage: HTMLElement) => stage.querySelectorAll(`.${css.picture}`);

/** The smallest rectangle round all of them that are there. */
function placeOf(...elements: readonly (Element | null | undefined)[]) {
  const places = elements.flatMap((element) => (element ? [element.getBoundingClientRect()] : []));
  // Without this, Math.min and Math.max of nothing would give infinite numbers.
  if (places.length === 0) return undefined;
  const x = Math.min(...places.map(({ left }) => left));
  const y = Math.min(...places.map(({ top }) => top));
  const right = Math.max(...places.map((place) => place.right));
  const bottom = Math.max(...places.map((place) => place.bottom));
  // Two pictures from 0 to 400 and from 420 to 820 give x 0 and width 820, the gap included.
  return { x, y, width: right - x, height: bottom - y };
}

const PreviewPicture = observer(function PreviewPicture({ streamSdk }: { streamSdk: StreamSdk }) {
  const { streaming, linkmic } = useStore();
  const place = useRef<HTMLDivElement>(null);
  const [menu, setMenu] = useState<OpenMenu>();
  const isInCall = linkmic.showLinkmicPanel;
  // Used in a call only, where the picture is placed absolutely inside the stage; otherwise the
  // stylesheet decides.
  const { x, y, width, height } = onWholePixels(linkmic.linkmicTranslatedPreviewBox);
  const { shouldShowPreview, hasVisibleSource, isInDirectorMode } = streaming;
  // Compared with false on purpose: while the value is still undefined, the picture does not count
  // as empty and the chooser stays away.
  const isEmpty = hasVisibleSource === false;

  // The display lives as long as the preview should be shown. When shouldShowPreview turns false
  // the cleanup closes it, and when it turns true again a new one is opened on the same element.
  useEffect(() => {
    // The mouse is followed on the element around the stage, not just on the picture, so movements
    // beside the picture and over the controls reach it too.
    const ground = place.current?.closest(`#${PREVIEW_STAGE_ID}`)?.parentElement;
    if (!place.current || !ground || !shouldShowPreview) return undefined;
    const [display, close] = openDisplay(place.current, RenderMode.PREVIEW_RENDERING);
    display.onNativeRenderDegradeCallback(noteRenderDegrade);
    streamSdk.displayPreview = display;
    streaming.setDisplayPreview(display);
    streaming.checkLive96Hours();
    const endMouse = followPreviewMouse(ground, display, setMenu);
    // Undone in reverse: first the mouse stops using the display, then both references are
    // cleared, and only then is it closed, so neither holder is left with a closed display.
    return () => {
      endMouse();
      streamSdk.displayPreview = undefined;
      streaming.setDisplayPreview(undefined);
      close();
    };
  }, [streamSdk, shouldShowPreview, streaming]);

  const choose = (main: MenuEntry, sub: MenuEntry | undefined) => {
    rendererLogger.info("[Preview]on menu click", main.type, sub?.type);
    // The selection is read when an entry is chosen, not when the menu opened. With a source
    // selected the entry goes to it, otherwise to the scene.
    const source = streamSdk.getSelectedSource();
    if (source) void handleSourceMenuAction(source, { main, sub });
    else void handleSceneMenuAction({ main, sub });
  };
  // The entries that the menu sets apart follow the same question as choose: is a source selected?
  // The dangerous ones below ask it too, so the three have to agree.
  const parted = streamSdk.getSelectedSource()
    ? [SourceMenuAction.TRANSFORM, SourceMenuAction.DELETE]
    : [SceneMenuAction.DRAW_SPACE];

  return (
    <div
      ref={place}
      id="previewContainer"
      className={css.picture}
      data-asked={linkmic.incomingCallInfo ? true : undefined}
      style={isInCall ? { position: "absolute", left: x, top: y, width, height } : undefined}
    >
      {/* in a call it goes round the guests too */}
      <OnAirLine state={isInDirectorMode || isInCall ? undefined : streamWords().frame} />
      <WaitingRoom meanwhile={isInDirectorMode ? undefined : streamWords().picture} />
      {isEmpty && isInDirectorMode && <WaitingRoom reason="请添加直播画面元素" />}
      {isEmpty && !isInDirectorMode && <EmptyPreviewSourceChooser />}
      {!isEmpty && snapshotNotice.showPreviewSnapshot && (
        <div className={css.photo}>
          <h2>即将拍摄商品主图</h2>
          镜头对准要拍摄的商品
        </div>
      )}
      <PreviewViolationMask />
      <EngineFailureMask />
      <StartCountdown />
      <ContextMenu
        menu={menu}
        parted={parted}
        dangerous={
          streamSdk.getSelectedSource()
            ? [SourceMenuAction.DELETE, SourceMenuAction.DELETE_GROUP]
            : []
        }
        log={(text) => controlLog("line_883", text)}
        onChoose={choose}
        onClose={() => setMenu(undefined)}
      />
    </div>
  );
});

/**
 * Mounted in director mode only, so the output's display comes and goes with that mode. It needs
 * no mouse and no menu, as nothing is arranged here.
 */
const OutputPicture = observer(function OutputPicture({ streamSdk }: { streamSdk: StreamSdk }) {
  const { streaming } = useStore();
  const place = useRef<HTMLDivElement>(null);
  const { shouldShowPreview } = streaming;
  useEffect(() => {
    if (!place.current || !shouldShowPreview) return undefined;
    const [display, close] = openDisplay(place.current, RenderMode.OUTPUT_RENDERING);
    streamSdk.displayDirectorOutput = display;
    // The reference goes before the display is closed, as in the preview.
    return () => {
      streamSdk.displayDirectorOutput = undefined;
      close();
    };
  }, [streamSdk, shouldShowPreview]);
  // As with the preview, an undefined hasVisibleOutput does not count as empty, so the note about
  // an empty scene waits for a definite false.
  return (
    <div ref={place} id="directorOutputContainer" className={css.picture}>
      <OnAirLine state={streamWords().frame} />
      <WaitingRoom meanwhile={streamWords().picture} />
      {streaming.hasVisibleOutput === false && <WaitingRoom reason="当前场景为空" />}
      <StartCountdown />
    </div>
  );
});

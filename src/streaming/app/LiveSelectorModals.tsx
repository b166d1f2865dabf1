/*
 * Hosts the service's live selector in three ways: in a modal to choose or make a live, in one to
 * edit the current live, and almost out of sight behind a waiting dialog when a link names the
 * live. The visible flags live in pageState and the link's id in schemaStore.initLiveId; clearing
 * that id ends the automatic choice. As long as the selector module is unknown, the first modal
 * asks for it again instead.
 */
import { Modal } from "@mantine/core";
import { observer } from "mobx-react-lite";
import { useEffect, useMemo } from "react";

import { SchemaOpenType } from "#common/deepLinks.ts";
import { LiveRoomStatus } from "#common/live.ts";
import { readFormToken } from "#gateway/client/formToken.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { Fetched, GhostPage } from "#renderer/ui/Fetched.tsx";
import { useFetching } from "#renderer/ui/fetching.ts";
import { MicroModule } from "#renderer/ui/MicroModule.tsx";
import { toast } from "#renderer/ui/toast.tsx";
import { Waiting } from "#streaming/app/Waiting.tsx";
import { loadLiveSelector } from "#streaming/start/serviceModules.ts";
import { pageState } from "#streaming/state/pageState.ts";
import { useStore } from "#streaming/state/rootStore.tsx";

const MODAL = {
  size: 850,
  closeOnClickOutside: false,
  // the service's page brings its own margins
  styles: { body: { padding: 0 } },
} as const;
/** It has the keyboard until the page in it takes that: what a host writes early would press the cross. */
const CONTENT = {
  tabIndex: -1,
  "data-autofocus": true,
  style: { display: "flex", height: 420, outline: "none" },
} as const;
/** The link's own dialog has gone by then. */
const OPENED_AFTER = 200;

/** When the program started the service had not told where lives are made. */
function AskedAgain() {
  const asked = useFetching(
    "[live-selector]",
    async () => {
      // A falsy answer is turned into an error, so that it counts as a failed fetch and shows the
      // message. Success draws nothing, because the parent drops this component as soon as
      // pageState.liveSelector is set.
      if (!(await loadLiveSelector())) throw new Error("The service names no place for lives.");
      return true;
    },
    () => "场次加载失败，请稍后重试",
  );
  return (
    <Fetched from={asked} ghosts={<GhostPage />}>
      {() => null}
    </Fetched>
  );
}

/** Where lives are made, chosen and edited; also behind a link that chooses one by itself. */
export const LiveSelectorModals = observer(function LiveSelectorModals() {
  const { streaming, schemaStore } = useStore();
  const { liveSelector: module, selectorVisible, editVisible } = pageState;
  const liveId = streaming.currentLiveDetail?.id;
  const wantedId = schemaStore.initLiveId;
  // Runs at mount and whenever the link's id is cleared, so the end of an automatic choice also
  // resets the selector's flag.
  useEffect(() => {
    if (!wantedId) pageState.setSelectorVisible(false);
  }, [wantedId]);
  const isOpen = module && (selectorVisible || editVisible || wantedId);
  // The token is read when something opens and then stays the same through later renders, so the
  // module's properties don't change under it. isOpen holds the last value tested, not a plain
  // boolean: a new wantedId is a new dependency and reads the token again.
  const token = useMemo(() => (isOpen ? readFormToken() : ""), [isOpen]);
  if (!module)
    return (
      <Modal
        {...MODAL}
        title="场次管理"
        opened={selectorVisible}
        onClose={() => pageState.setSelectorVisible(false)}
      >
        <div {...CONTENT}>
          <AskedAgain />
        </div>
      </Modal>
    );
  const frame = { name: module.name, url: module.url };
  // An empty wantedId makes this an empty string, which is falsy, so the hidden module isn't
  // mounted.
  const autoChoice = wantedId && {
    liveId: wantedId,
    onSuccess: (id: string) => {
      rendererLogger.info(`[autoChoiceData] success ${id}`);
      schemaStore.setInitLiveId("");
    },
    // Clearing the id unmounts the hidden module and lets the effect above set the selector's flag
    // to false.
    onFailure: (error: { type?: string; err_info?: string }) => {
      rendererLogger.info("[autoChoiceData] fail", error.type, error.err_info);
      toast.error("自动选择失败");
      schemaStore.setInitLiveId("");
      schemaStore.schemaOpenType = SchemaOpenType.NORMAL;
      // Opening the selector right away could be undone by that effect, so it waits. The live is
      // looked up only after the delay: one that is still going on by then keeps the selector
      // closed.
      setTimeout(() => {
        const live = streaming.currentLiveDetail;
        if (!live || live.roomStatus === LiveRoomStatus.END) pageState.setSelectorVisible(true);
      }, OPENED_AFTER);
    },
  };
  // While a link's id is pending the selector modal stays shut even if its flag is set. The edit
  // modal needs a current live besides its flag.
  return (
    <>
      <Modal
        {...MODAL}
        title="场次管理"
        opened={selectorVisible && !wantedId}
        onClose={() => pageState.setSelectorVisible(false)}
      >
        <div {...CONTENT}>
          <MicroModule
            {...frame}
            properties={{
              createMode: !streaming.hasLiveList,
              liveId,
              visible: selectorVisible,
              _jw_token_: token,
            }}
          />
        </div>
      </Modal>
      <Modal
        {...MODAL}
        title="编辑直播"
        opened={editVisible && Boolean(liveId)}
        onClose={() => pageState.setEditVisible(false)}
      >
        <div {...CONTENT}>
          <MicroModule
            {...frame}
            properties={{ editMode: true, liveId, visible: editVisible, _jw_token_: token }}
          />
        </div>
      </Modal>
      {autoChoice && (
        <Waiting text="加载中..">
          <div style={{ position: "absolute", width: 1, height: 1, overflow: "hidden" }}>
            <MicroModule
              {...frame}
              properties={{ visible: false, autoChoice, _jw_token_: token }}
            />
          </div>
        </Waiting>
      )}
    </>
  );
});

/*
 * Renders audio mode, stereo and the button that brings sound and picture together again. The
 * first two write to the store at once and are locked on air; the button stays usable, as it is
 * meant for a running live, and asks for confirmation first. Choosing music also turns stereo on
 * in the store, so the second row can change with the first.
 */
import { Button, Switch, Tooltip } from "@mantine/core";
import { observer } from "mobx-react-lite";

import { DialogResult } from "#common/dialogResult.ts";
import { AudioChannels, AudioMode } from "#common/sound.ts";
import { StoreKey } from "#common/storeKey.ts";
import { Choose } from "#pages/liveSettings/PicturePanel.tsx";
import type { PanelProps, SettingsStore } from "#pages/liveSettings/settingsStore.ts";
import { localStore } from "#renderer/base/stores.ts";
import { confirm } from "#renderer/ui/dialogStore.ts";
import { FormRow, FormRows } from "#renderer/ui/FormRow.tsx";

/**
 * The stereo row is left out while IS_HOT_STREAM is on in the local store.
 */
export const SoundPanel = observer(function SoundPanel({ store, isLocked }: PanelProps) {
  const { audioMode, audioChannels } = store.setting;
  return (
    <FormRows labelWidth={88}>
      <FormRow label="音频模式">
        <Tooltip label="码率更高，声音还原度更高，适用于音乐播放场景">
          <div>
            <Choose
              label="音频模式"
              choices={[
                { value: AudioMode.NOMAL_MODE, label: "标准模式" },
                { value: AudioMode.MUSIC_MODE, label: "音乐模式" },
              ]}
              value={audioMode}
              disabled={isLocked}
              onChange={store.chooseSound}
            />
          </div>
        </Tooltip>
      </FormRow>
      {!localStore.isOn(StoreKey.IS_HOT_STREAM) && (
        <FormRow label="双声道">
          <Switch
            aria-label="双声道"
            disabled={isLocked}
            checked={audioChannels === AudioChannels.DOUBLE}
            onChange={(event) => store.setStereo(event.currentTarget.checked)}
          />
        </FormRow>
      )}
      <FormRow label="音画同步">
        <Button onClick={() => void synchronise(store)}>同步</Button>
        <span className="label">仅用于解决直播中音画不同步的问题</span>
      </FormRow>
    </FormRows>
  );
});

async function synchronise(store: SettingsStore): Promise<void> {
  const title = "音画同步";
  const answer = await confirm({
    title,
    width: 260,
    content: "该功能仅用于解决直播过程中出现的音画不同步问题，是否继续？",
    okText: "是",
    showCancel: true,
    cancelText: "否",
  });
  // Anything but a confirmation ends here without touching the store.
  if (answer !== DialogResult.confirm) return;
  // Returns at once: the store lowers its flag by a timer a second later, and the next dialog does
  // not wait for that.
  store.synchronise();
  await confirm({ title, width: 260, content: "同步完成", okText: "确定", showCancel: false });
}

import { FilterAction } from "#common/filters.ts";
import { NativeCallbackType } from "#common/nativeCallbackType.ts";
import { shell } from "#platform/desktop/page/shell.ts";
import type { Command } from "#platform/media/programme/commands.ts";
import type { Programme, Settings, Uuid } from "#platform/media/programme/programme.ts";
import { MediaChannel, type MediaEvent, type PictureRequest } from "#platform/media/protocol.ts";

export interface ScreenTools {
  /** Completes with the settings that suit what hangs behind the source's person. */
  findScreen(source: Uuid): Promise<Settings>;
  /** Changes the programme for everybody. */
  change(command: Command): void;
  tell(event: MediaEvent): void;
}

/**
 * Two settings of a green screen ask for something whenever their counter is raised: to be adjusted to
 * the cloth, and for a still of the camera. The filter's callback answers.
 */
export async function answerScreenRequest(
  command: Command,
  before: Programme,
  { findScreen, change, tell }: ScreenTools,
): Promise<void> {
  if (command.do !== "setFilter" || !command.settings) return;
  const { filter, settings } = command;
  const old = before.filters[filter]?.settings;
  const isRaised = (name: string) => name in settings && settings[name] !== old?.[name];
  if (!isRaised("auto_adjust") && !isRaised("camera_snapshot")) return;
  const source = Object.values(before.sources).find(({ filters }) => filters.includes(filter));
  if (!source) return;
  const answer = (type: FilterAction, info: Settings) =>
    tell({
      type: NativeCallbackType.FILTER_CHROMA_KEY_CALLBACK,
      owner: filter,
      info: { type, Info: JSON.stringify(info) },
    });
  if (isRaised("auto_adjust")) {
    const found = await findScreen(source.uuid);
    change({ do: "setFilter", filter, settings: found });
    answer(FilterAction.AUTO_ADJUST, found);
  }
  if (isRaised("camera_snapshot")) {
    const request: PictureRequest = { source: source.uuid, filtered: false };
    const path = await shell.call(MediaChannel.OPERATION, "snapshot", request);
    answer(FilterAction.CAMERA_DEFAULT_FILTERS, { image_path: path });
  }
}

import {
  type DetectFinding,
  type SolutionAction,
  DiagnosisCategory as Category,
  DiagnosisItem as Item,
  DiagnosisSolutionAction as Action,
  DiagnosisTipType as Tip,
} from "#common/diagnosis.ts";
import { SourceType } from "#common/sources.ts";
import { textOf } from "#common/text.ts";
import { readFilm } from "#platform/media/main/diagnosis/films.ts";
import type { Measured } from "#platform/media/main/diagnosis/measured.ts";
import * as rules from "#platform/media/main/diagnosis/rules.ts";
import type { MachineFigures } from "#platform/media/main/diagnosis/rules.ts";
import { AudioSettingName } from "#platform/media/programme/audioSettingName.ts";
import { isOnlineAddress } from "#platform/media/programme/films.ts";
import { memoryLimitOf } from "#platform/media/programme/memoryLimit.ts";
import type { Source } from "#platform/media/programme/programme.ts";
import { noFacts } from "#platform/media/programme/running.ts";
import { addressIn, cameraRate, filesIn } from "#platform/media/programme/settingValues.ts";
import { streamFormat } from "#platform/media/programme/streamFormat.ts";
import type { SeenSource } from "#platform/media/protocol.ts";

const finding = (
  tipType: Tip,
  names: readonly string[] = [],
  action: SolutionAction = {},
): DetectFinding => ({
  tipType,
  isException: true,
  // without a kind of its own the program does what the service has set for this finding
  args: { names, actions: [{ actionType: Action.NULL, ...action }] },
});

const about = (source: Source, tipType: Tip, actionType?: Action, param?: string) =>
  finding(tipType, [source.name], {
    uuid: source.uuid,
    ...(actionType !== undefined && { actionType }),
    ...(param !== undefined && { param }),
  });

const ofMachine =
  (tipType: Tip, actionType: Action, isWrong: (machine: MachineFigures) => boolean) =>
  async (measured: Measured) =>
    isWrong(await measured.machine()) ? [finding(tipType, [], { actionType })] : [];

const ofCameras =
  (
    troubleOf: (
      camera: Source,
      seen: SeenSource,
      measured: Measured,
    ) => Tip | undefined | Promise<Tip | undefined>,
  ) =>
  async (measured: Measured) => {
    const found: DetectFinding[] = [];
    for (const [camera, seen] of await measured.seen()) {
      const tip = await troubleOf(camera, seen, measured);
      if (tip !== undefined) found.push(about(camera, tip, Action.OPEN_CAMERA_SETTING));
    }
    return found;
  };

const deviceOf = ({ settings }: Source) => textOf(settings["video_device_id"]);
const isOnline = ({ settings }: Source) => isOnlineAddress(addressIn(settings));

/**
 * In this order, unless somebody names another. What has no meaning on this machine is not examined:
 * drivers, modes of power, sleep, the card's load.
 */
export const everything = [
  [
    Category.DEVICE,
    [
      Item.DEVICE_POWER,
      Item.DEVICE_PLUGIN,
      Item.DEVICE_CPU_USE,
      Item.DEVICE_MEMORY_USE,
      Item.DEVICE_DISK_USE,
    ],
  ],
  [Category.SOURCE, [Item.MEDIA_SOURCE]],
  [Category.AUDIO, [Item.AUDIO_NO_SOUND, Item.AUDIO_NOISE, Item.AUDIO_MUITI_SOUND_INPUT]],
  [Category.NETWORK, [Item.NETWORK_STATE, Item.NETWORK_VPN]],
  [
    Category.VIDEO,
    [Item.CAPTURE_RESOLUTION, Item.CAPTURE_FPS, Item.CAPTURE_IMAGE_QUALITY, Item.MULTI_CAMERA],
  ],
] as const satisfies readonly (readonly [Category, readonly Item[]])[];

export type Check = (measured: Measured) => Promise<readonly DetectFinding[]>;

export const checks: Readonly<Record<(typeof everything)[number][1][number], Check>> = {
  [Item.DEVICE_PLUGIN]: ofMachine(
    Tip.DEVICE_PLUGIN,
    Action.OPEN_BATTERY_SETTING,
    ({ isUnplugged }) => isUnplugged,
  ),
  [Item.DEVICE_POWER]: ofMachine(Tip.DEVICE_POWER, Action.SWITCH_LOW_POWER_MODE, rules.isTooWeak),
  async [Item.DEVICE_CPU_USE](measured) {
    const machine = await measured.machine();
    if (!rules.isTooBusy(machine)) return [];
    const names = rules.busyPrograms(machine).join("、") || "其他程序";
    return [finding(Tip.DEVICE_CPU_USE, [names], { actionType: Action.OPEN_TASK_MGR })];
  },
  async [Item.DEVICE_MEMORY_USE](measured) {
    const isShort = rules.isShortOfMemory(
      await measured.machine(),
      memoryLimitOf(measured.examined.session.programme),
    );
    return isShort
      ? [finding(Tip.DEVICE_MEMORY_USE, [], { actionType: Action.OPEN_TASK_MGR })]
      : [];
  },
  [Item.DEVICE_DISK_USE]: ofMachine(Tip.DEVICE_DISK_USE, Action.OPEN_FILE_MGR, rules.isDiskFull),

  [Item.CAPTURE_RESOLUTION]: ofCameras((_, seen) =>
    rules.isSmall(seen) ? Tip.LOW_RESOLUTION : undefined,
  ),
  [Item.CAPTURE_FPS]: ofCameras(async ({ settings, uuid }, seen, measured) => {
    const { programme, running } = measured.examined.session;
    const { maxFps } = running.sources[uuid] ?? noFacts;
    const wanted = cameraRate(settings, streamFormat(programme.stream).fps);
    const possible = Math.min(wanted, maxFps || wanted);
    return rules.isSlow(seen, possible, await measured.machine()) ? Tip.CAPTURE_FPS : undefined;
  }),
  [Item.CAPTURE_IMAGE_QUALITY]: ofCameras((_, seen) => rules.troubleOfPicture(seen)),
  [Item.MULTI_CAMERA]: async ({ cameras }) => {
    return cameras
      .filter((camera, index) =>
        cameras
          .slice(0, index)
          .some((other) => deviceOf(other) && deviceOf(other) === deviceOf(camera)),
      )
      .map((camera) => about(camera, Tip.CAPTURE_DUMPLICATE));
  },

  async [Item.MEDIA_SOURCE](measured) {
    await measured.sized();
    const { running } = measured.examined.session;
    const images = measured.shown(SourceType.IMAGE).filter(({ uuid }) => {
      const { width, height } = running.sources[uuid] ?? noFacts;
      return rules.isLargeImage(width, height);
    });
    const films = measured.shown(SourceType.MEDIA, SourceType.VLC_VIDEO).map(async (source) => {
      const isOne = source.type === SourceType.MEDIA;
      const addresses = isOne ? [addressIn(source.settings)] : filesIn(source.settings["playlist"]);
      const played = addresses.filter(Boolean).map(measured.examined.playedFor);
      const figures = await Promise.all(played.map(async (film) => readFilm(await film)));
      const troubles = new Set(figures.flatMap((film) => (film ? rules.troublesOfFilm(film) : [])));
      const canShrink = isOne && !isOnline(source) && !figures[0]?.isTransparent;
      const fix = canShrink ? Action.REDUCE_VIDEO_BITRATE : Action.OPEN_SOURCE_SETTING;
      return [...troubles].map((tip) => about(source, tip, fix));
    });
    return [
      ...images.map((image) =>
        about(
          image,
          isOnline(image) ? Tip.MEDIA_IMAGE_ONLINE_RESOLUTION : Tip.MEDIA_IMAGE_RESOLUTION,
          Action.OPEN_SOURCE_SETTING,
        ),
      ),
      ...(await Promise.all(films)).flat(),
    ];
  },

  async [Item.AUDIO_NO_SOUND](measured) {
    const { microphones } = measured;
    const muted = microphones.filter(({ sound }) => sound.muted);
    const others = microphones.filter(({ sound }) => !sound.muted);
    const heard = others.length > 0 ? await measured.heard() : {};
    const isSilent = ({ uuid, sound }: Source) => {
      const sounds = heard[uuid]; // none where no such device is
      return sound.volume <= 0 || !sounds || rules.isDead(sounds);
    };
    return [
      ...muted.map((source) => about(source, Tip.AUDIO_NO_SOUND, Action.SET_MUTE, "false")),
      ...others
        .filter(isSilent)
        .map((source) => about(source, Tip.AUDIO_NO_SOUND, Action.OPEN_VOL_CONTROL)),
    ];
  },
  async [Item.AUDIO_NOISE](measured) {
    const open = measured.microphones.filter(({ sound }) => !sound.muted);
    const heard = open.length > 0 ? await measured.heard() : {};
    const calm = JSON.stringify({
      [AudioSettingName.ANS_ENABLE_NAME]: true,
      [AudioSettingName.ANS_MODE_NAME]: 3,
    });
    return open
      .filter(({ uuid }) => heard[uuid] && rules.isNoisy(heard[uuid]))
      .map((source) => about(source, Tip.AUDIO_NOISE, Action.SET_ORVAPM_SETTING, calm));
  },
  async [Item.AUDIO_MUITI_SOUND_INPUT](measured) {
    const open = measured.microphones.filter(({ sound }) => !sound.muted);
    if (open.length < 2) return [];
    const heard = await measured.heard();
    const speaking = open.filter(({ uuid }) => heard[uuid] && rules.isSpeaking(heard[uuid]));
    if (speaking.length < 2) return [];
    const names = speaking.map(({ name }) => name);
    const actionType = Action.OPEN_VOL_CONTROL;
    return [finding(Tip.AUDIO_MUITI_SOUND_INPUT, names, { actionType })];
  },

  async [Item.NETWORK_STATE](measured) {
    const line = await measured.line();
    return rules.troublesOfLine(line, measured.needed).map((tip) => finding(tip));
  },
  async [Item.NETWORK_VPN](measured) {
    const { isTunnel } = await measured.line();
    const actionType = Action.OPEN_PROXY_SETTING;
    return isTunnel ? [finding(Tip.NETWORK_VPN, [], { actionType })] : [];
  },
};

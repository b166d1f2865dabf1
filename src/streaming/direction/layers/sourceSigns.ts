import {
  type Icon,
  AppWindowIcon,
  FilmReelIcon,
  FilmStripIcon,
  ImageIcon,
  MonitorIcon,
  SlideshowIcon,
  TextAlignCenterIcon,
  TextTIcon,
  TimerIcon,
  VideoCameraIcon,
} from "@phosphor-icons/react";

import type { HostSourceType } from "#common/sourceKinds.ts";
import { SourceType } from "#common/sources.ts";

/** By which the host tells kinds of source apart in the workbench. */
export const sourceSigns: Readonly<Record<HostSourceType | typeof SourceType.LYRIC_HELPER, Icon>> =
  {
    [SourceType.IMAGE]: ImageIcon,
    [SourceType.CAMERA]: VideoCameraIcon,
    [SourceType.MOBILE_CAMERA]: VideoCameraIcon,
    [SourceType.DECKLINK]: VideoCameraIcon,
    [SourceType.MEDIA]: FilmStripIcon,
    [SourceType.VLC_VIDEO]: FilmReelIcon,
    [SourceType.SLIDERSHOW]: SlideshowIcon,
    [SourceType.WINDOW_CAPTURE]: AppWindowIcon,
    [SourceType.GAME_CAPTURE]: AppWindowIcon,
    [SourceType.DESKTOP_CAPTURE]: MonitorIcon,
    [SourceType.TEXT]: TextTIcon,
    [SourceType.TIMER]: TimerIcon,
    [SourceType.LYRIC_HELPER]: TextAlignCenterIcon,
  };

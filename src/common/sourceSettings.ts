import type { TimerCounterMode, TimerShowMode } from "#common/sources.ts";

/** A list of files as sources keep it. */
export type FileList = readonly { readonly value: string }[];

/** Everything that can be set for a source, by the names that the engine, editors and stored scenes use. */
export interface SourceSettings {
  // pictures, films and sounds: the path stands under three names, see `addressIn`
  readonly file?: string;
  readonly local_file?: string;
  readonly input?: string;
  readonly is_local_file?: boolean;
  readonly is_url_file_replay?: boolean;
  readonly is_file_eof_callback?: boolean;
  readonly is_chroma_background?: boolean;
  readonly looping?: boolean;
  readonly online_looping?: boolean;
  readonly restart_on_activate?: boolean;
  readonly clear_on_media_end?: boolean;
  readonly enable_reuse?: boolean;
  readonly reconnect_delay_sec?: number;
  readonly muted?: boolean;
  readonly disable_volcontrol?: boolean;
  readonly linear_alpha?: boolean;

  // slide shows and carousels
  readonly files?: FileList;
  readonly playlist?: FileList;
  readonly slide_mode?: string;
  readonly transition?: string;
  /** Milliseconds, as the next one. */
  readonly slide_time?: number;
  readonly transition_speed?: number;
  readonly loop?: boolean;

  // cameras and capture cards
  readonly video_device_id?: string;
  readonly resolution?: string;
  readonly max_resolution?: string;
  /** Units of 100 nanoseconds; -1: as the stream. */
  readonly frame_interval?: number;
  readonly video_data_min_gap?: unknown;
  readonly video_format?: number;
  readonly color_space?: string;
  readonly color_range?: string;
  readonly brightness?: number;
  readonly device_hash?: string;
  readonly device_uuid?: string;
  readonly ndi_conn_type?: number;
  readonly device_model?: string;
  readonly device_type?: string;

  // windows and screens
  readonly window?: string;
  readonly monitor_id?: string;
  readonly cursor?: boolean;
  readonly method?: number;

  // words
  readonly text?: string;
  readonly font?: { readonly face?: string; readonly size?: number; readonly flags?: number };
  /** Red in the lowest byte, as all colours. */
  readonly color?: number;
  /** Percent. */
  readonly opacity?: number;
  readonly bk_color?: number;
  readonly bk_opacity?: number;
  readonly align?: string;
  /** A longer line goes on below. */
  readonly line_width?: number;
  readonly showMode?: TimerShowMode;
  readonly counterMode?: TimerCounterMode;
  /** "YYYY-MM-DD HH:mm:ss": the length is its time of day, or it is the moment itself. */
  readonly timePicker?: string;

  /** Which of the service's texts it shows. */
  readonly serverTextId?: string;

  /** The service's card that a picture shows. */
  readonly card_kind?: string;

  // areas of one colour
  readonly width?: number;
  readonly height?: number;

  // guests of a call
  readonly guest_user?: string;
  readonly frame_width?: number;
  readonly frame_height?: number;
  readonly uuid?: string;

  /** Of the page's model of it, so that it is the same next time. */
  readonly id?: string;
}

export type SourceSetting = keyof SourceSettings;

/** As they are read: stores, services and editors may have written anything. */
export type SourceSettingValues = { readonly [Name in SourceSetting]?: unknown };

/** Sources that the program knows by their names. */
export const BACKGROUND_MUSIC_SOURCE_NAME = "背景音乐";
export const AMBIENT_SOUND_SOURCE_NAME = "氛围音效";
/** Sources whose name contains it are the program's own: neither counted nor listed for the host. */
export const INVISIBLE_SOURCE_MARK = "UNVISIBLE_SOURCE_NAME";

/** A film that the service has mixed in at the host's place; its source's name begins so. */
export const TIMEPOINT_VIDEO_PREFIX = "unvisibleTimemovingVideoSourceNamePrefix";

/** The property of a camera that holds its device. */
export const VIDEO_DEVICE_ID_PROPERTY = "video_device_id";
/** Part of the device id of another program's virtual camera. */
export const OBS_VIRTUAL_CAMERA_NAME = "OBS Virtual Camera";
/** The phone in a camera's list of devices; a scene holds at most one. */
export const MOBILE_CAMERA_DEVICE_ID = "ovlive_mobile_camera";

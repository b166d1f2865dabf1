/** The source editor's page data before its mount arguments arrive. */
export const SOURCE_EDIT_MOUNT_DEFAULTS = {
  parentWindowId: -1,
  sourceId: "",
  sourceUuid: "",
  sourceType: undefined,
  sourceFilters: [],
  originSetting: {},
  originProperty: [],
  enable1080: false,
  windowInfos: [],
  timerSourceConfig: undefined,
  greenData: {},
  sceneId: "",
  titleName: "",
  volControl: {},
  meiyanInitConfig: {},
  meitiInitConfig: {},
  sortCameraTabs: [],
} as const;

/** The editor of a camera is this high. */
export const CAMERA_SOURCE_WINDOW_HEIGHT = 538;

/** Beauty configuration before any is loaded. */
export const EMPTY_CONFIG_HANDLE_DATA = { sourceConfig: {}, baseConfig: [] } as const;

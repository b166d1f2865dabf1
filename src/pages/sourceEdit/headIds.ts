/** Panels put what belongs into the window's head here. */
export const CAMERA_SOURCE_PANEL_SUB_TITLE_ID = "camera-source-panel-sub-title";
export const CAMERA_SOURCE_PANEL_HEADER_SUFFIX_ID = "camera-source-panel-header-suffix";

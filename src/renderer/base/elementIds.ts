/** Elements of the workbench that other parts of the page look for. */

/** The dialogs of the director panel open inside it. */
export const LEFT_PANEL_CONTAINER_ID = "STREAMING_LEFT_PANEL_CONTAINER";
/** The room for the pictures in the middle of the workbench. */
export const PREVIEW_STAGE_ID = "previewStage";
/** Pages that lie over the pictures. */
export const PREVIEW_WEBVIEW_LAYER_ID = "previewWrapperWebviewLayer";

export const DIRECTOR_CONTAINER_ID = "director-container";

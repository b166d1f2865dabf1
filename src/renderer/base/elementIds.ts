/** Elements of the workbench that other parts of the page look for. */
export const DIRECTOR_CONTAINER_ID = "director-container";
/** The dialogs of the director panel open inside it. */
export const LEFT_PANEL_CONTAINER_ID = "STREAMING_LEFT_PANEL_CONTAINER";

/**
 * Names a model in messages between windows. It follows from the engine's uuid: a window that was opened for a
 * source finds it again when the workbench's page has come back.
 */
export const modelId = (kind: "scene" | "source" | "filter", uuid = ""): string =>
  `${kind}-${uuid}`;

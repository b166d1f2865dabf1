/** Names a model within a run. The window makes it, so it differs from the engine's uuid. */
export function newModelId(kind: "scene" | "source" | "filter"): string {
  return `${kind}-${Date.now()}-${Math.random()}`;
}

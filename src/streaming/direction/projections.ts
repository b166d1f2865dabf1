/**
 * Pictures of scenes and sources for other screens. No menu offers them yet, so that no window ever has
 * one to show.
 */

/** What a projection's window says of itself. */
export type ProjectionPage = Readonly<Record<string, unknown>>;

export function createSceneProjectionDisplay(_page: ProjectionPage): void {}
export function createSourceProjectionDisplay(_page: ProjectionPage): void {}
export function createCameraProjectionDisplay(_page: ProjectionPage): void {}

export function resizeSceneProjection(_page: ProjectionPage): void {}
export function resizeSourceProjection(_page: ProjectionPage): void {}
export function setCameraProjectionDpi(_page: ProjectionPage): void {}

export function destroySceneProjection(_page: ProjectionPage): void {}
export function destroySourceProjection(_page: ProjectionPage): void {}
export function destroyCameraProjection(_page: ProjectionPage): void {}

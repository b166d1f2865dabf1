/** A second stream without overlays; none ever runs yet. */
export function tryStartPureStream(): void {}

export function tryStopPureStream(): void {}

/** It shows what the current scene shows: called after each change of that. */
export function sendPureStreamScene(): void {}

/** A second stream without overlays; none ever runs yet. */
export function tryStartPureStream(): void {}

export function tryStopPureStream(): void {}

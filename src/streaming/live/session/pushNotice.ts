/**
 * How the push is doing has one place on the screen: the newest word takes that of the one before, so that no
 * old bad news stands beside the good.
 */
export const PUSH_NOTICE = { key: "push" };

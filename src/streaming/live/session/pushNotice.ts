import { Matter } from "#streaming/sdk/matters.ts";

/** How the push is doing: one word at a time. */
export const PUSH_NOTICE = { about: Matter.ON_AIR };

/**
 * What the host has chosen in his desktop's own window: a source names it like a window of a program, "title:@mark:".
 * Main alone makes such names, and each of them stands for one question to him.
 */
const END = ":portal";

export const desktopChoice = (title: string, mark: string): string => `${title}:@${mark}${END}`;

export const isDesktopChoice = (id: string): boolean => id.endsWith(END);

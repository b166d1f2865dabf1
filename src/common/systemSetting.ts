/** What a host can be sent to outside the program: a window of the system's settings, or a folder. */
export type SystemSetting = "power" | "proxy" | "files";

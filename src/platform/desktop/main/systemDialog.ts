import { hostLocale } from "#platform/desktop/main/hostLocale.ts";

/** For windows of the system's own: as the program's, as far as the system has it. */
export const dialogEnvironment = (): NodeJS.ProcessEnv => ({
  ...process.env,
  ...hostLocale(),
  LANGUAGE: "zh_CN:zh",
  GTK_THEME: "Adwaita:dark",
});

/** What the support process knows of the program beside which it runs. It lasts as long as the process. */
export interface SupportStore {
  /** The folder of the program's store files. */
  readonly dataFolder: string;
  /** Stands for the home folder where the program's rules name one. */
  readonly home: string;
  readonly version: string;
  readonly isPre: boolean;
  readonly isMainStream: string;
  loginId: string;
  loginName: string;
  /** Kilobytes; a larger log is not uploaded. */
  logLimit: number;
  /** The login's, as a request's header has them. */
  cookie: string;
}

export const DEFAULT_LOG_LIMIT = 102_400;

export function readSupportStore(environment: NodeJS.ProcessEnv): SupportStore {
  const text = (name: string) => environment[name] ?? "";
  return {
    dataFolder: text("APP_DATA_PATH"),
    home: text("APP_HOME"),
    version: text("APP_VERSION"),
    isPre: text("ENV_PRE") === "pre",
    isMainStream: text("IS_MAIN_STR"),
    loginId: text("LOGIN_ID"),
    loginName: text("LOGIN_NAME"),
    logLimit: DEFAULT_LOG_LIMIT,
    cookie: "",
  };
}

export const StatusCode = {
  Success: 0,
  Executing: 1,
  None: 2,
  Finish: 99,
  ServerAPINotFound: 150,
  ServerDataNotFound: 151,
  NonMainThread: 200,
  AbilityNotFound: 404,
  APINotFound: 405,
  AbilityInternalError: 499,
  ParametersNotCorrect: 500,
  BizDefaultError: 1000,
} as const;

/** What a container answers. */
export interface AbilityResult {
  statusCode: number;
  /** Names the event of a result that comes unasked. */
  type?: string;
  data?: unknown;
  /** As it came; everything short of `Finish` counts as a success. */
  originStatusCode?: number;
}

/** Where there is no container, or one that handled a call without a word. */
export const unsupported: AbilityResult = {
  statusCode: StatusCode.AbilityNotFound,
  type: "result",
  data: {},
};

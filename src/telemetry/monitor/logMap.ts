/** What a kind of record calls its fields; the service knows them by number. */
const numbered = (names: readonly string[], first = 1) =>
  Object.fromEntries(names.map((name, index) => [name, `p${index + first}`]));

export const logMap: Readonly<Record<string, Readonly<Record<string, string>>>> = {
  perf: numbered([
    "fp",
    "fcp",
    "lcp",
    "startTime",
    "unloadEventStart",
    "unloadEventEnd",
    "redirectStart",
    "redirectEnd",
    "fetchStart",
    "domainLookupStart",
    "domainLookupEnd",
    "connectStart",
    "secureConnectionStart",
    "connectEnd",
    "requestStart",
    "responseStart",
    "responseEnd",
    "domInteractive",
    "domContentLoadedEventStart",
    "domContentLoadedEventEnd",
    "domComplete",
    "loadEventStart",
    "loadEventEnd",
  ]),
  error: numbered([
    "file",
    "lineno",
    "colno",
    "stack",
    "errType",
    "errCode",
    "stack1",
    "stack2",
    "stack3",
  ]),
  api: numbered([
    "api",
    "success",
    "httpCode",
    "code",
    "time",
    "traceId",
    "params",
    "response",
    "header",
    "requestType",
    "method",
  ]),
  event: numbered(["id", "eventType", "xpath", "success", "time"]),
  form: numbered([
    "formKey",
    "feature",
    "errors",
    "status",
    "fieldId",
    "fieldLabel",
    "url",
    "submitCount",
    "totalTime",
    "pureTime",
    "leaveTime",
    "leaveCount",
    "idleTime",
    "idleCount",
    "uuid",
    "comps",
  ]),
  speed: numbered(["t1", "t2", "t3", "t4", "t5", "t6", "t7", "t8", "t9", "t10"]),
  calc: numbered(["method", "key", "value"]),
  action: numbered(["action", "actionType", "result", "actionCode", "description", "duration"], 3),
};

/** Renames the fields of the record itself; a field without a value is there all the same. */
export function transformLogParam(
  type: string,
  record: Record<string, unknown>,
): Record<string, unknown> {
  for (const [name, sentAs] of Object.entries(logMap[type] ?? {})) {
    record[sentAs] = record[name];
    delete record[name];
  }
  record["type"] = type;
  return record;
}

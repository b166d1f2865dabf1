export type IgnoreRule = string | RegExp | ((message: string, event: unknown) => unknown);

/** Whether a rule finds the message, whatever its case; a text stands for itself. */
export function ignoreByRule(message: unknown, event: unknown, rules: unknown): boolean {
  if (typeof message !== "string" || !message || !rules) return false;
  const list = Array.isArray(rules) ? (rules as unknown[]) : [rules];
  const parts: string[] = [];
  for (const rule of list)
    if (typeof rule === "string") parts.push(rule.replaceAll(/[.*+?^=!:${}()|[\]/\\]/g, "\\$&"));
    else if (rule instanceof RegExp) parts.push(rule.source);
    else if (typeof rule === "function") {
      if (safetyCall(rule, [message, event], false) === true) return true;
    } else {
      console.warn(
        "[vexo] invalid rules of ignore config, (list of) String/RegExp/Funcitons are available",
      );
      return false;
    }
  return parts.length > 0 && new RegExp(parts.join("|"), "i").test(message);
}

export function decode(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}

type Call = (...given: unknown[]) => unknown;

export function safetyCall(operation: unknown, given: readonly unknown[], fallback: unknown) {
  try {
    return typeof operation === "function" ? (operation as Call)(...given) : fallback;
  } catch {
    return fallback;
  }
}

/** Whether a rejection's reason is an error of the running script, not one that somebody threw on purpose. */
export function checkAutoError(reason: Error): boolean {
  return [TypeError, ReferenceError, RangeError, SyntaxError, URIError, EvalError].some(
    (kind) => reason instanceof kind,
  );
}

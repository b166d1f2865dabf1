/** Speaks with the window around a page module. */

const functionMark = "$call";
const say = (message) => parent.postMessage(message, "*");

/** Functions among the properties come as `{ "$call": path }`. */
function revive(value) {
  if (typeof value !== "object" || value === null) return value;
  if (functionMark in value)
    return (...args) => say({ type: "call", path: value[functionMark], args });
  if (Array.isArray(value)) return value.map(revive);
  return Object.fromEntries(Object.entries(value).map(([name, part]) => [name, revive(part)]));
}

/** Calls `draw` with the properties now and after each change. */
export function onProperties(draw) {
  addEventListener("message", ({ source, data }) => {
    if (source === parent && data?.type === "properties") draw(revive(data.properties));
  });
  say({ type: "ready" });
}

/** Answers what the window asks, by name; what is thrown fails there. */
export function answerRequests(answers) {
  addEventListener("message", async ({ source, data }) => {
    if (source !== parent || data?.type !== "request") return;
    const { number, name, args } = data;
    try {
      if (!Object.hasOwn(answers, name)) throw new Error(`no request ${name}`);
      say({ type: "answer", number, value: await answers[name](...args) });
    } catch (error) {
      say({ type: "answer", number, failure: error.message });
    }
  });
}

let requests = 0;

/** Asks the window for something by name and waits for it; what fails there fails here. */
export function request(name, ...args) {
  const number = ++requests;
  return new Promise((resolve, reject) => {
    const listen = ({ source, data }) => {
      if (source !== parent || data?.type !== "answer" || data.number !== number) return;
      removeEventListener("message", listen);
      if (data.failure === undefined) resolve(data.value);
      else reject(new Error(data.failure));
    };
    addEventListener("message", listen);
    say({ type: "request", number, name, args });
  });
}

/** Tells the window what has happened here. */
export const tell = (name, ...args) => say({ type: "event", name, args });

/** Hears what happens in the window, by name. */
export function onEvents(acts) {
  addEventListener("message", ({ source, data }) => {
    if (source === parent && data?.type === "event" && Object.hasOwn(acts, data.name))
      acts[data.name](...data.args);
  });
}

/** Asks the program for something by the name of one of its methods. */
export function invoke(method, payload) {
  const text = JSON.stringify(payload);
  if (parent === window) window.QxnClient?.invokeMethod(method, text);
  else say({ type: "invoke", method, payload: text });
}

/** Milliseconds. */
const ANSWERS_WITHIN = 20_000;

/**
 * The service's own answers for the host who is signed in; a failure says in his words what is wrong. What comes
 * with the same `deed` twice is done once.
 */
export async function ask(path, body, method = body ? "POST" : "GET", deed) {
  let answer;
  let result;
  try {
    answer = await fetch(`/host${path}`, {
      method,
      signal: AbortSignal.timeout(ANSWERS_WITHIN),
      ...(body && {
        headers: {
          "Content-Type": "application/json",
          ...(deed && { "Idempotency-Key": deed }),
        },
        body: JSON.stringify(body),
      }),
    });
    result = await answer.json();
  } catch {
    throw new Error("网络异常，请稍后重试");
  }
  if (!answer.ok) throw new Error(result.message, { cause: result });
  return result;
}

/** Milliseconds in which two presses are a double click. */
const DOUBLE = 500;

/**
 * For buttons that cost, send or give something: one press, one deed. The same wish during the work, or right
 * after it, is none. When the answer was lost the next press asks for that very deed again: `work` hands its
 * name on to the service.
 */
export function once(work) {
  const deeds = new Map();
  return async (...wish) => {
    const name = JSON.stringify(wish);
    const deed = deeds.get(name) ?? { id: crypto.randomUUID(), pressed: -Infinity, isBusy: false };
    const isSecond = deed.isBusy || performance.now() - deed.pressed < DOUBLE;
    deed.pressed = performance.now();
    if (isSecond) return;
    deeds.set(name, deed);
    deed.isBusy = true;
    try {
      await work(deed.id, ...wish);
      deed.id = crypto.randomUUID();
    } finally {
      deed.isBusy = false;
    }
  };
}

import { FailureText, VgateFailure } from "#gateway/client/vgate/record.ts";
import { pageLoaded } from "#renderer/base/pageLoaded.ts";

export interface TransportLimits {
  /** Milliseconds. */
  timeout: number;
  timeoutErrMsg?: string | undefined;
  abortErrMsg?: string | undefined;
}

const failure = {
  timeout: ({ timeoutErrMsg }: TransportLimits) =>
    new VgateFailure(timeoutErrMsg ?? FailureText.TIMEOUT),
  abort: ({ abortErrMsg }: TransportLimits) => new VgateFailure(abortErrMsg ?? FailureText.ABORT),
};

let scripts = 0;

/** A name for a script's callback that no other call of the page has. */
export function nextCallbackName(prefix = ""): string {
  return `vgatejsonp${prefix}${++scripts}`;
}

/** Loads the address as a script, which calls the page's global of that name with the answer. */
export async function includeScript(
  address: string,
  callback: string,
  limits: TransportLimits,
): Promise<unknown[]> {
  await pageLoaded;
  const globals = globalThis as Record<string, unknown>;
  const script = document.createElement("script");
  return new Promise<unknown[]>((resolve, reject) => {
    const end = () => {
      clearTimeout(timer);
      script.remove();
      delete globals[callback];
    };
    const timer = setTimeout(() => {
      end();
      globals[callback] = () => delete globals[callback]; // the answer may still come
      reject(failure.timeout(limits));
    }, limits.timeout);
    globals[callback] = (...answer: unknown[]) => {
      end();
      resolve(answer);
    };
    script.addEventListener("error", () => {
      end();
      reject(failure.abort(limits));
    });
    script.async = true;
    script.src = address;
    (document.head ?? document.body ?? document.documentElement.firstElementChild).append(script);
  });
}

/** Answers with the parsed body and the answer's headers as text. */
export async function sendRequest(
  address: string,
  request: { method: "GET" | "POST"; headers?: Record<string, string>; body?: string },
  limits: TransportLimits,
): Promise<object> {
  const ended = AbortSignal.timeout(limits.timeout);
  const { status, headers, text } = await fetch(address, {
    ...request,
    headers: {
      Accept: "application/json",
      "Content-type": "application/x-www-form-urlencoded",
      ...request.headers,
    },
    credentials: "include",
    signal: ended,
  })
    .then(async (answer) => ({
      status: answer.status,
      headers: answer.headers,
      text: await answer.text(),
    }))
    .catch(() => {
      throw ended.aborted ? failure.timeout(limits) : failure.abort(limits);
    });
  if ((status < 200 || status > 299) && status !== 304) throw failure.abort(limits);
  const responseHeaders = [...headers].map(([name, value]) => `${name}: ${value}\r\n`).join("");
  return { ...parsed(text), responseHeaders };
}

function parsed(text: string): object {
  if (text.trim() === "") return {};
  try {
    return Object(JSON.parse(text)) as object;
  } catch {
    throw new VgateFailure(FailureText.PARSE_JSON_ERROR);
  }
}

import { useEffect, useRef, useState } from "react";

import type { FromPageModule, ToPageModule } from "#gateway/protocol/pageModule.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import type { ModuleClient } from "#renderer/remote/moduleClient.ts";
import { Failed } from "#renderer/ui/Empty.tsx";
import { GhostPage } from "#renderer/ui/Fetched.tsx";
import { microModuleTelemetry } from "#telemetry/microModuleTelemetry.ts";

import css from "#renderer/ui/MicroModule.module.css";

/** Milliseconds after which the host may try again; a page that comes later is shown all the same. */
const LOADS_WITHIN = 15_000;

/**
 * A page of the service as a part of one of ours, in a frame without any right to the page around it. It
 * gets the given properties, may call the functions among them, and asks the program for windows by the
 * same methods as the service's own windows. A link may lead the frame elsewhere: only the origin that the
 * module comes from is heard and told.
 */
export function MicroModule(props: {
  name: string;
  url: readonly string[];
  properties: Readonly<Record<string, unknown>>;
  /** Through which others ask the page while it is shown. */
  client?: ModuleClient | undefined;
}) {
  const { name, properties, client } = props;
  const [address] = props.url;
  const origin = address && URL.canParse(address) ? new URL(address).origin : undefined;
  const frame = useRef<HTMLIFrameElement>(null);
  const given = useRef(properties);
  /** How often the page has said so: one that loads itself anew knows nothing of what it was given. */
  const [ready, setReady] = useState(0);
  const isReady = ready > 0;
  const [attempt, setAttempt] = useState(0);
  const [isLate, setLate] = useState(false);

  useEffect(() => {
    const listen = (event: MessageEvent<FromPageModule | null>) => {
      const { source, data: message } = event;
      if (!message || !frame.current || source !== frame.current.contentWindow) return;
      if (event.origin !== origin) return;
      if (message.type === "ready") setReady((times) => times + 1);
      if (message.type === "call") callProperty(given.current, message.path, message.args);
      if (message.type === "invoke") invoke(name, message.method, message.payload);
      if (message.type === "answer" || message.type === "request" || message.type === "event")
        client?.take(message);
    };
    addEventListener("message", listen);
    return () => removeEventListener("message", listen);
  }, [name, origin, client]);

  useEffect(() => {
    if (isLate || isReady) return undefined;
    const timer = setTimeout(() => {
      setLate(true);
      if (attempt > 0) microModuleTelemetry.reportMicroModuleRefreshError(name, "timeout");
      else microModuleTelemetry.reportMicroModuleHandleError(name, false, "timeout");
    }, LOADS_WITHIN);
    return () => clearTimeout(timer);
  }, [isLate, isReady, attempt, name]);

  useEffect(() => {
    if (ready === 1) microModuleTelemetry.reportMicroModuleLoad(name, [address ?? ""]);
    if (ready > 1) microModuleTelemetry.reportMicroModuleAutoRefresh(name);
  }, [ready, name, address]);

  useEffect(() => {
    if (!isReady || origin === undefined) return undefined;
    return client?.attach((message) => frame.current?.contentWindow?.postMessage(message, origin));
  }, [client, isReady, origin]);

  useEffect(() => {
    given.current = properties;
    if (ready === 0 || origin === undefined) return;
    const message: ToPageModule = {
      type: "properties",
      properties: withoutFunctions(properties, "") as Record<string, unknown>,
    };
    frame.current?.contentWindow?.postMessage(message, origin);
  }, [properties, ready, origin]);

  const retry = () => {
    setLate(false);
    setAttempt(attempt + 1);
  };
  return (
    <div className={css.module}>
      <iframe
        key={attempt}
        ref={frame}
        aria-label={name} // a title would hang over the page as a tooltip
        src={address}
        data-waiting={!isReady || undefined}
        allow="clipboard-write" // hosts copy addresses and names out of it
        // it needs its own site's storage, and that site is never ours: no way to the page around it
        // oxlint-disable-next-line react/iframe-missing-sandbox
        sandbox="allow-scripts allow-same-origin allow-forms allow-modals"
      />
      {!isReady && (
        <div className={css.waiting}>
          {isLate ? <Failed onRetry={retry}>加载失败，请稍后重试</Failed> : <GhostPage />}
        </div>
      )}
    </div>
  );
}

/** A function cannot travel: the module gets its path and calls by that. */
function withoutFunctions(value: unknown, path: string): unknown {
  if (typeof value === "function") return { $call: path };
  if (Array.isArray(value))
    return value.map((each, index) => withoutFunctions(each, `${path}.${index}`));
  if (typeof value !== "object" || value === null) return value;
  return Object.fromEntries(
    Object.entries(value).map(([name, member]) => [
      name,
      withoutFunctions(member, path ? `${path}.${name}` : name),
    ]),
  );
}

function callProperty(properties: unknown, path: string, args: unknown[]): void {
  let found: unknown = properties;
  for (const name of path.split(".")) {
    if (typeof found !== "object" || found === null || !Object.hasOwn(found, name)) return;
    found = (found as Record<string, unknown>)[name];
  }
  if (typeof found === "function") (found as (...given: unknown[]) => void)(...args);
}

function invoke(module: string, method: string, payload: string): void {
  const { QxnClient } = globalThis as {
    QxnClient?: { invokeMethod(method: string, payload: string): void };
  };
  try {
    QxnClient?.invokeMethod(method, payload);
  } catch (error) {
    rendererLogger.info("[MicroModule]invoke fail", module, method, error);
  }
}

import { settings } from "#common/settings.ts";

/**
 * Brings the service's analytics script into this page, beside everything else. Until it is there
 * its commands wait in `tallyx_queue`; without it the page lacks nothing.
 */
export function loadAnalytics(): void {
  const page = globalThis as { tallyx_queue?: unknown[] };
  page.tallyx_queue ??= [];
  meta("tallyx-core", settings.analyticsScriptAddress);
  meta("tallyx-exdata", "{}");
  if (document.readyState === "complete") addScript();
  else addEventListener("load", addScript, { once: true }); // the page's own load waits for nothing of it
}

function addScript(): void {
  const script = document.createElement("script");
  script.async = true;
  script.id = "beacon-tallyx";
  script.setAttribute("exparams", "clog=o&tallyx&sidx=tallyxSidx&ckx=tallyxCkx");
  script.src = settings.analyticsScriptAddress;
  const first = document.querySelector("script");
  if (first) first.before(script);
  else document.head.append(script);
}

function meta(name: string, content: string): void {
  const entry = document.createElement("meta");
  entry.name = name;
  entry.content = content;
  document.head.append(entry);
}

import { settings } from "#common/config/settings.ts";
import type { SurveyOptions } from "#telemetry/tracker/oqmTracker.ts";

const STYLE = [
  "position: fixed",
  "right: 16px",
  "bottom: 64px",
  "width: 360px",
  "height: 420px",
  "border: 0",
  "border-radius: 16px",
  "z-index: 300",
].join(";");

/**
 * Asks the host what he thinks, in a corner of the window: the service says whether it has that
 * question for him, and its own page asks it. Without one nothing appears.
 */
export function surveyPlugin() {
  const frames = new Map<string, HTMLIFrameElement>();

  function close(options: SurveyOptions): void {
    frames.get(String(options.id))?.remove();
    frames.delete(String(options.id));
  }
  async function show(options: SurveyOptions): Promise<void> {
    const address = `${settings.experienceTrackerAddress}/survey/${options.id}`;
    const answer = await fetch(address, { method: "HEAD" }).catch(() => undefined);
    if (answer?.status !== 200 || frames.has(String(options.id))) return;
    const frame = document.createElement("iframe");
    frame.src = address;
    frame.style.cssText = STYLE;
    frame.addEventListener("load", () => options.onSurveyMounted?.(), { once: true });
    frames.set(String(options.id), frame);
    document.body.append(frame);
  }
  addEventListener("message", ({ source, data }) => {
    const asked = [...frames].find(([, frame]) => frame.contentWindow === source);
    if (asked && data === "survey-done") close({ id: asked[0] });
  });
  return {
    openSurvey: (options: SurveyOptions) => void show(options),
    closeSurvey: close,
  };
}

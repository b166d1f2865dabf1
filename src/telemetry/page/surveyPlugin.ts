import { settings } from "#common/settings.ts";
import type { SurveyOptions } from "#telemetry/tracker/oqmTracker.ts";

/**
 * Asks the host what he thinks, in a corner of the window: the service says whether it has that
 * question for him, and its own page asks it. Without one nothing appears.
 */
export function surveyPlugin() {
  const frames = new Map<string, HTMLIFrameElement>();
  const look = loadLook();

  function close(options: SurveyOptions): void {
    frames.get(String(options.id))?.remove();
    frames.delete(String(options.id));
  }
  async function show(options: SurveyOptions): Promise<void> {
    const address = `${settings.experienceTrackerAddress}/survey/${options.id}`;
    const answer = await fetch(address, { method: "HEAD" }).catch(() => undefined);
    // without its look it would stand in the way
    if (!(await look)) return;
    if (answer?.status !== 200 || frames.has(String(options.id))) return;
    const frame = document.createElement("iframe");
    frame.src = address;
    frame.className = "zdv-survey";
    frame.style.visibility = "hidden"; // an empty pane asks nothing
    frame.addEventListener(
      "load",
      () => {
        frame.style.visibility = "";
        options.onSurveyMounted?.();
      },
      { once: true },
    );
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

/** The service's own style sheet for its surveys. The page's start waits for nothing of it. */
function loadLook(): Promise<boolean> {
  return new Promise((resolve) => {
    const add = () => {
      const link = document.createElement("link");
      link.rel = "stylesheet";
      link.href = settings.surveyStyleAddress;
      link.addEventListener("load", () => resolve(true));
      link.addEventListener("error", () => resolve(false));
      document.head.append(link);
    };
    if (document.readyState === "complete") add();
    else addEventListener("load", add, { once: true });
  });
}

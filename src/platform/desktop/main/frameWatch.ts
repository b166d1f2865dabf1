import type { Session } from "#platform/desktop/main/chromium.ts";

/**
 * Runs a script in each document of a frame of another site, which neither sees nor changes it. What the script says
 * by the function of that name is heard here.
 */
export async function watchFrame(
  frame: Session,
  name: string,
  source: string,
  hear: (text: string) => void,
): Promise<void> {
  frame.on("Runtime.bindingCalled", (call) => {
    if (call.name === name) hear(call.payload);
  });
  await Promise.all([
    frame.send("Runtime.enable"),
    frame.send("Runtime.addBinding", { name, executionContextName: name }),
    frame.send("Page.addScriptToEvaluateOnNewDocument", { source, worldName: name }),
  ]);
}

import type { Session } from "#platform/desktop/main/chromium.ts";

/** Milliseconds: one that dies again and again must not keep the machine busy. */
const RELOAD_EVERY = 10_000;

/**
 * Pages of the service have a process of their own inside ours. When it dies the browser would show its own
 * sign in their place for ever: the frame is loaded anew, and not seen until then.
 */
export function keepFrame(page: Session, frame: Session): void {
  const tellFrame = (action: string) => {
    callOwner(page, frame.targetId, action).catch(() => {}); // the page has taken it out, or has gone itself
  };
  let next = 0;
  frame.on("Inspector.targetCrashed", () => {
    const now = performance.now();
    const at = Math.max(now, next);
    next = at + RELOAD_EVERY;
    tellFrame(`this.style.visibility = "hidden"`);
    setTimeout(() => tellFrame(`this.style.visibility = ""; this.src = this.src`), at - now);
  });
}

/** `this` is the frame's element in the page. */
async function callOwner(page: Session, frameId: string, action: string): Promise<void> {
  const { backendNodeId } = await page.send("DOM.getFrameOwner", { frameId });
  const { object } = await page.send("DOM.resolveNode", { backendNodeId });
  const functionDeclaration = `function () { ${action}; }`;
  if (object.objectId)
    await page.send("Runtime.callFunctionOn", { objectId: object.objectId, functionDeclaration });
}

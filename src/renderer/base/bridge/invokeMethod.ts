import { passToMain } from "#renderer/base/mainProcess.ts";
import { webClientMethod } from "#windows/webClientMethods.ts";

/** `payload` is JSON. What is wrong with it fails back to the caller and sends nothing. */
export function invokeMethod(name: string, payload?: string): void {
  // a live session's detail is long and changes often
  console.log("[qxn bridge]invokeMethod", name, ...(name === "liveDetail" ? [] : [payload]));
  const method = webClientMethod(name);
  if (!method) {
    console.log("[qxn bridge]invoke method failed,no callback registered");
    return;
  }
  const message = method(payload ? JSON.parse(payload) : undefined);
  if (message) passToMain(message);
}

/* How a page of the service speaks with the program's window around it. */
export const call = (method, payload, data = payload) =>
  parent.postMessage({ event: "zdv-bridge", data: { method, payload, data } }, "*");

/** Hears the program's replies by name. */
export function hear(listeners) {
  addEventListener("message", ({ source, data }) => {
    if (source !== parent) return;
    const name = data?.type?.replace?.("zdv-bridge-reply:", "");
    if (Object.hasOwn(listeners, name)) listeners[name](data.data);
  });
}

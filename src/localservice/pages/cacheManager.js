/* A worker of the program's workbench: assets that the service has released are fetched once. Everything else,
   the program's own pages above all, goes past it. */
const STORE = "runtime-assets";
const isAsset = (address) => new URL(address).pathname.startsWith("/runtime-assets/");

addEventListener("install", (event) => {
  skipWaiting();
  const others = { not: { urlPattern: new URLPattern({ pathname: "/runtime-assets/*" }) } };
  event.addRoutes?.({ condition: others, source: "network" });
});
addEventListener("activate", (event) => event.waitUntil(clients.claim()));

addEventListener("fetch", (event) => {
  const { method, url } = event.request;
  if (method === "GET" && isAsset(url)) event.respondWith(answer(url));
});

async function answer(url) {
  const store = await caches.open(STORE);
  return (await store.match(url)) ?? fetchAnew(store, url);
}

async function fetchAnew(store, url) {
  const response = await fetch(url, { mode: "cors", cache: "no-store" });
  if (response.ok) {
    await store.put(url, response.clone());
    await tell("runtime_asset_stored", { url });
  }
  return response;
}

async function tell(event, parameters) {
  for (const page of await clients.matchAll())
    page.postMessage({
      type: "send",
      channel: "OQM_RECORD",
      payload: [event, "OTHER", parameters],
    });
}

addEventListener("message", ({ data: { channel, payload = [] } }) => {
  if (channel !== "CLEAR_RUNTIME_ASSETS_CACHE") return;
  const [{ urls = [], refresh = false } = {}] = payload;
  void caches.open(STORE).then(async (store) => {
    for (const url of urls) {
      await store.delete(url);
      if (refresh) await fetchAnew(store, url);
    }
  });
});

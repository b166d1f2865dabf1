/* Watches how a page is used: its views, clicks on labelled controls, and what the page itself records. */
const tallyxControls =
  "button, a, summary, [role=tab], [role=switch], [role=menuitem], [role=option]";
const tallyxNameOf = (control) =>
  (control.getAttribute("aria-label") ?? control.textContent).trim().slice(0, 40);

(() => {
  const service = new URL(document.currentScript.src).origin;
  const page = location.pathname.replace(/^\/|\.html$/g, "");
  const meta = { "tallyx-exinfo": "", "tallyx-exdata": {} };

  /** Waits for the network, oldest first; more than these would only be old news. */
  const waiting = [];
  const MOST_WAITING = 500;

  const common = () => ({
    uid: new URLSearchParams(meta["tallyx-exinfo"]).get("uidtallyx") || window.zdvInfo?.anchorId,
    version: window.zdvInfo?.version,
    page,
    exdata: JSON.stringify(meta["tallyx-exdata"]),
    time: Date.now(),
  });

  const post = ({ path, body }) =>
    fetch(service + path, {
      method: "POST",
      mode: "no-cors",
      keepalive: body.length < 60_000,
      body,
    });

  function send(parcel) {
    const keep = () => {
      waiting.push(parcel);
      if (waiting.length > MOST_WAITING) waiting.shift();
    };
    if (!navigator.onLine || waiting.length > 0) keep();
    else post(parcel).catch(keep);
  }
  let isSending = false;
  async function sendWaiting() {
    if (isSending || !navigator.onLine) return;
    isSending = true;
    try {
      while (waiting.length > 0) {
        await post(waiting[0]);
        waiting.shift();
      }
    } catch {
      // still no way to the service
    }
    isSending = false;
  }
  addEventListener("online", sendWaiting);
  setInterval(sendWaiting, 5000);

  const tallyx = {
    record(key, type, query = "", method = "GET") {
      // the tracker's own payload names its sender itself
      const sender = method === "POST" ? {} : common();
      const body = JSON.stringify({ gmkey: type, gokey: encodeURIComponent(query), ...sender });
      send({ path: encodeURI(key.startsWith("/") ? key : `/${key}`), body });
    },
    sendPV(_options, extra = {}) {
      const seen = { title: document.title, referrer: document.referrer, ...extra };
      tallyx.record("/page.view", "PV", new URLSearchParams(seen).toString());
    },
    getMetaInfo: (name) => meta[name],
    setMetaInfo(name, value) {
      meta[name] = value;
    },
    appendMetaInfo(name, value) {
      meta[name] = typeof value === "object" ? { ...meta[name], ...value } : meta[name] + value;
    },
  };
  const saved = (entry) =>
    tallyx.record("/cost.reduction", "OTHER", new URLSearchParams(entry).toString());
  Object.assign(window, {
    tallyx,
    amberlog: { record: tallyx.record, kpt_ab: ["workbench", page] },
    __ZDV_COST_TRACKER__: { reportCostReduction: (entries) => entries.forEach(saved) },
  });

  document.addEventListener(
    "click",
    ({ target }) => {
      const control = target.closest?.(`[data-ovralog-d], ${tallyxControls}`);
      if (!control || target.closest("[data-ovralog-ignore]")) return;
      const of = (name) =>
        control.closest(`[data-ovralog-${name}]`)?.getAttribute(`data-ovralog-${name}`);
      const own = (name) => control.getAttribute(`data-ovralog-${name}`);
      const labels = {
        c: of("c"),
        d: own("d"),
        id: own("id"),
        t: own("t") ?? tallyxNameOf(control),
        ext: own("ext"),
      };
      const told = Object.entries(labels).filter(([, value]) => value);
      tallyx.record("/page.click", "CLK", new URLSearchParams(told).toString());
    },
    true,
  );

  for (const name of ["tallyx_queue", "amberlog_queue"]) {
    const run = ({ action, arguments: given }) => tallyx[action.split(".").at(-1)]?.(...given);
    const queue = (window[name] ??= []);
    const early = queue.splice(0);
    queue.push = (...commands) => commands.forEach(run);
    early.forEach(run);
  }
})();

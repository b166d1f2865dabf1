// `npm start`, `npm test` and the rest: brings what is missing, builds what changed, then runs.
// Uses nothing but Node itself, because on a new machine nothing else is there.
import { spawnSync } from "node:child_process";
import { createHash } from "node:crypto";
import {
  accessSync,
  constants,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  statfsSync,
  statSync,
  writeFileSync,
} from "node:fs";
import { delimiter, join, normalize } from "node:path";
import { fileURLToPath } from "node:url";

const [task, ...rest] = process.argv.slice(2);
process.chdir(fileURLToPath(new URL("..", import.meta.url)));

/** Debian's packages, each with a program, a file or a question by which it is known to be there. */
const sharing = {
  // the pictures of a Wayland desktop
  "gstreamer1.0-tools": "gst-launch-1.0",
  "gstreamer1.0-pipewire": () => gstreamerHas("pipewire"),
  "gstreamer1.0-plugins-base": () => gstreamerHas("videorate"),
  "gstreamer1.0-plugins-good": () => gstreamerHas("y4menc"),
};
const running = {
  chromium: "chromium",
  "chromium-sandbox": () => isThere("/usr/lib/chromium/chrome-sandbox") || mayMakeNamespaces(),
  "chromium-l10n": "/usr/lib/chromium/locales/zh-CN.pak", // its words in Chinese
  ffmpeg: "ffmpeg",
  iproute2: "ss", // what a push's line can carry
  zenity: "zenity", // folder chooser
  "xdg-utils": "xdg-mime", // the program's own links
  "espeak-ng": "espeak-ng", // voice broadcast
  "pulseaudio-utils": "pactl", // what the speakers play, for the programme
  "fonts-noto-cjk": "/usr/share/fonts/opentype/noto/NotoSansCJK-Regular.ttc",
  "fonts-noto-color-emoji": "/usr/share/fonts/truetype/noto/NotoColorEmoji.ttf",
  ...(process.env.WAYLAND_DISPLAY && sharing),
};
const testing = {
  ...running,
  ...sharing,
  "dbus-daemon": "dbus-daemon", // a desktop of the test's own, with pictures of its screen
  pipewire: "pipewire",
  wireplumber: "wireplumber",
  pulseaudio: "pulseaudio", // a sound server of the test's own
  xvfb: "Xvfb",
  wmctrl: "wmctrl",
  xdotool: "xdotool", // mouse and keys of the screen
  openbox: "openbox",
  metacity: "metacity", // other desktops' ways with windows
  "i3-wm": "i3",
  "x11-xserver-utils": "xrandr",
};

const tasks = {
  async start() {
    bring(running);
    build();
    process.setSourceMapsEnabled(true);
    await import("../dist/main/main.js");
  },
  test() {
    bring(testing);
    build();
    node("node_modules/vitest/vitest.mjs", "run", ...rest);
  },
  /** `--json` prints one record a line; a name runs that figure alone. */
  bench() {
    bring(testing);
    build();
    if (rest.includes("--json")) process.env.BENCH_JSON = "1";
    const names = rest.filter((word) => word !== "--json");
    const only = names.length > 0 ? ["-t", names.join(" ")] : [];
    node("node_modules/vitest/vitest.mjs", "run", "-c", "tests/bench/vitest.config.ts", ...only);
  },
  build,
  /** The desk on the air, for the README. */
  picture() {
    bring(testing);
    build();
    node("node_modules/vitest/vitest.mjs", "run", "-c", "tests/picture/vitest.config.ts");
  },
  check() {
    checkMap();
    node("node_modules/oxfmt/bin/oxfmt", "--check");
    checkTypes();
    node("node_modules/oxlint/bin/oxlint", "-c", "oxlint.config.js", ...rest);
  },
  fix() {
    node("node_modules/oxfmt/bin/oxfmt");
    node("node_modules/oxlint/bin/oxlint", "-c", "oxlint.config.js", "--fix", ...rest);
  },
};

needNode(20, 19);
if (!process.stdout.isTTY) process.env.NO_COLOR = "1"; // Vitest colours even a file
bringPackages();
await tasks[task]();

function needNode(major, minor) {
  const [have, haveMinor] = process.versions.node.split(".").map(Number);
  if (have < major || (have === major && haveMinor < minor))
    stop(`This needs Node ${major}.${minor} or newer; here is ${process.versions.node}.`);
}

function bring(packages) {
  const missing = Object.keys(packages).filter((name) => !isThere(packages[name]));
  if (missing.length === 0) return;
  const install = ["install", "-y", "--no-install-recommends", ...missing];
  if (process.getuid?.() !== 0 || !isThere("apt-get"))
    stop(`Missing: ${missing.join(", ")}. Install with: sudo apt-get ${install.join(" ")}`);
  say(`installing ${missing.join(", ")}`);
  const env = { ...process.env, DEBIAN_FRONTEND: "noninteractive" };
  run("apt-get", ["update", "-qq"], { env });
  run("apt-get", ["-qq", ...install], { env, stdio: ["ignore", "ignore", "inherit"] });
}

function bringPackages() {
  changed("node_modules/.installed", ["package-lock.json"], () => {
    say("installing the packages of package-lock.json");
    run("npm", ["ci", "--no-audit", "--no-fund", "--loglevel=error"]);
  });
}

function build() {
  changed("dist/.built", ["package-lock.json", "vite.config.ts", "scripts", "src"], () => {
    say("building");
    node("node_modules/vite/bin/vite.js", "build", "--logLevel=warn");
  });
}

/** A road that names a file which is not there leads nobody. */
function checkMap() {
  const named = readFileSync("ARCHITECTURE.md", "utf8").matchAll(/`([\w-]+\/[\w./-]*)`/g);
  const lost = [...named].map(([, path]) => path).filter((path) => !existsSync(join("src", path)));
  if (lost.length > 0) stop(`ARCHITECTURE.md names what is not in src/:\n  ${lost.join("\n  ")}`);
}

/** Each file has its place in a program; a file that none of them names would be checked by nobody. */
function checkTypes() {
  const compiler = "node_modules/typescript/bin/tsc";
  const programs = readdirSync(".").filter((name) => /^tsconfig\.(?!base)\w+\.json$/.test(name));
  const named = new Set(
    programs.flatMap((program) => {
      const shown = spawnSync(process.execPath, [compiler, "-p", program, "--showConfig"]);
      return JSON.parse(String(shown.stdout)).files.map((file) => normalize(file));
    }),
  );
  const forgotten = ["scripts", "src", "tests"]
    .flatMap((folder) => readdirSync(folder, { recursive: true }).map((name) => join(folder, name)))
    .filter((file) => /(?<!\.as)\.tsx?$/.test(file) && !named.has(file)); // .as.ts: AssemblyScript
  if (forgotten.length > 0)
    stop(`No tsconfig.*.json includes these files:\n  ${forgotten.join("\n  ")}`);
  node(compiler, "--build");
}

/** Does the work unless the stamp says that it was done for these very contents. */
function changed(stamp, sources, work) {
  const hash = createHash("sha1");
  const add = (path) => {
    hash.update(`${path}\n`).update(readFileSync(path));
  };
  for (const source of sources) {
    if (statSync(source).isFile()) add(source);
    else
      for (const entry of readdirSync(source, { recursive: true, withFileTypes: true }))
        if (entry.isFile()) add(join(entry.parentPath, entry.name));
  }
  const now = hash.digest("hex");
  if (existsSync(stamp) && readFileSync(stamp, "utf8") === now) return;
  needRoom(100);
  work();
  needRoom(5); // npm leaves out what has found none, and calls that a success
  mkdirSync(join(stamp, ".."), { recursive: true });
  writeFileSync(stamp, now);
}

function needRoom(megabytes) {
  const { bavail, bsize } = statfsSync(".");
  if (bavail * bsize < megabytes * 1e6)
    stop(`The disk is full: there is no room in ${process.cwd()}. Make some, and start again.`);
}

/** A user who may needs nothing else to shut Chromium's pages in; root installs it for those who may not. */
function mayMakeNamespaces() {
  if (process.getuid?.() === 0) return false;
  return spawnSync("unshare", ["--user", "--map-root-user", "true"]).status === 0;
}

/** Its plugins lie in a folder that is named after the machine's kind. */
function gstreamerHas(plugin) {
  return readdirSync("/usr/lib").some((kind) =>
    existsSync(`/usr/lib/${kind}/gstreamer-1.0/libgst${plugin}.so`),
  );
}

function isThere(programOrFile) {
  if (typeof programOrFile === "function") return programOrFile();
  if (programOrFile.startsWith("/")) return existsSync(programOrFile);
  return (process.env.PATH ?? "").split(delimiter).some((folder) => {
    try {
      accessSync(join(folder, programOrFile), constants.X_OK);
      return true;
    } catch {
      return false;
    }
  });
}

function node(...args) {
  run(process.execPath, args);
}

function run(program, args, options = {}) {
  const { status, error } = spawnSync(program, args, { stdio: "inherit", ...options });
  if (error) stop(`${program} did not start: ${error.message}`);
  if (status === 0) return;
  needRoom(5);
  process.exit(status ?? 1);
}

function say(what) {
  console.log(`> ${what}`);
}

function stop(why) {
  console.error(why);
  process.exit(1);
}

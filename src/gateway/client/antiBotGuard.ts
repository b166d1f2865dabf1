import { rendererLogger } from "#renderer/base/rendererLogger.ts";

interface AntiBotGlobals {
  QRSV?: { use(): void; configFYEx(): void };
  /** The anti-bot script, once it has loaded. */
  korrinCommon?: {
    init(options: { checkApiPath: (path: string) => boolean; paramsType: string[] }): void;
  };
}

const globals = globalThis as AntiBotGlobals;

/** Calls that the script signs. */
const guarded = [
  "vgate.orvessa.odrin",
  "vgate.orvessa.lumaweb",
  "vgate.mediaplatform",
  "vgate.orvessa.mediaplatform",
  "vgate.acp.orvpai",
  "beammsg",
];

/** The page may call as soon as it has loaded; later there is no hurry. */
const HURRY = 5000;

/** Sets the anti-bot script up once it and the comment panel are there. Returns what ends the wait. */
export function initAntiBotGuard(): () => void {
  const start = performance.now();
  let timer: ReturnType<typeof setTimeout>;
  const look = () => {
    try {
      globals.QRSV = { use() {}, configFYEx() {} };
      if (document.getElementById("pagePanelComment") && globals.korrinCommon) {
        globals.korrinCommon.init({
          checkApiPath: (path) => guarded.some((part) => path.includes(part)),
          paramsType: ["et"],
        });
        return;
      }
    } catch (error) {
      rendererLogger.info("[Vgate]configKorrin", error);
    }
    timer = setTimeout(look, performance.now() - start < HURRY ? 1 : 100);
  };
  timer = setTimeout(look, 1);
  return () => clearTimeout(timer);
}

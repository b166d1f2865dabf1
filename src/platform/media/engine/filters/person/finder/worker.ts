// Finds faces and bodies in small pieces of pictures, and paints what is laid on them. It never sees a whole
// picture, and nothing waits for it.
import { loadAndCompile, loadLiteRt, type CompiledModel, Tensor } from "@litertjs/core";
import loader from "@litertjs/core/wasm/litert_wasm_internal.js?raw";
import runtime from "@litertjs/core/wasm/litert_wasm_internal.wasm?url";
import faceNetwork from "@mediapipe/face_detection/face_detection_full_range.tflite?url";
import bodyNetwork from "@mediapipe/pose/pose_landmark_lite.tflite?url";

import { paintPart } from "#platform/media/engine/filters/person/finder/faceParts.ts";
import { packedFile, readFlatFace } from "#platform/media/engine/filters/person/finder/flatFace.ts";
import type {
  FinderAnswers,
  FinderWish,
  FromFinder,
  Network,
  ToFinder,
} from "#platform/media/engine/filters/person/finder/messages.ts";
import { readPackage } from "#platform/media/engine/filters/person/finder/readPackage.ts";

const sources: Readonly<Record<Network, () => Promise<string | Uint8Array>>> = {
  face: () => Promise.resolve(faceNetwork),
  points: () => packedFile("face_landmark.tflite"),
  body: () => Promise.resolve(bodyNetwork),
};

const flatFace = readFlatFace();
const networks = new Map<Network, Promise<CompiledModel>>();
let isLoaded: Promise<unknown> | undefined;

/** The runtime's loader is a plain script that wants to be imported as one, which a module worker cannot do. */
function loadRuntime(): Promise<unknown> {
  const surroundings = globalThis as unknown as Record<string, unknown>;
  // oxlint-disable-next-line typescript/no-implied-eval -- our own package's file, built into this script
  surroundings["ModuleFactory"] = new Function(`${loader}\nreturn ModuleFactory;`)();
  // it tells at length that there is no graphics card
  surroundings["Module"] = { locateFile: () => runtime, print() {}, printErr() {} };
  surroundings["importScripts"] = () => {};
  return loadLiteRt("loaded.js");
}

async function networkOf(name: Network): Promise<CompiledModel> {
  await (isLoaded ??= loadRuntime());
  let network = networks.get(name);
  if (!network) {
    network = sources[name]().then((source) => loadAndCompile(source, { accelerator: "wasm" }));
    networks.set(name, network);
  }
  return network;
}

const wishes: {
  [Name in keyof FinderAnswers]: (
    wish: Extract<FinderWish, { do: Name }>,
  ) => Promise<FinderAnswers[Name]>;
} = {
  async look({ network: name, input }) {
    const network = await networkOf(name);
    const [details] = network.getInputDetails();
    const tensor = new Tensor(input, [...(details?.shape ?? [])]);
    try {
      const results = (await network.run(tensor)).map((result) => {
        const values = new Float32Array(result.toTypedArray() as Float32Array);
        result.delete();
        return values;
      });
      return { results, input };
    } finally {
      tensor.delete();
    }
  },
  map: async () => (await flatFace).spots.slice(),
  paint: async ({ part }) => paintPart(await flatFace, part),
  read: async ({ folder }) => readPackage(folder, await flatFace),
};

async function answer(port: MessagePort, { id, ...wish }: ToFinder): Promise<void> {
  try {
    const work = wishes[wish.do] as (wish: FinderWish) => Promise<FinderAnswers[FinderWish["do"]]>;
    const message: FromFinder = { id, answer: await work(wish) };
    port.postMessage(message, buffersIn(message.answer));
  } catch (error) {
    port.postMessage({ id, error: String(error) } satisfies FromFinder);
  }
}

function buffersIn(value: unknown): ArrayBuffer[] {
  if (ArrayBuffer.isView(value)) return [value.buffer as ArrayBuffer];
  return value instanceof Object ? Object.values(value).flatMap(buffersIn) : [];
}

addEventListener("message", ({ ports: [port] }) => {
  port?.addEventListener("message", ({ data }: MessageEvent<ToFinder>) => void answer(port, data));
  port?.start();
});

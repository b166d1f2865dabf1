import { readdirSync } from "node:fs";

import { defineConfig } from "oxlint";

const platform = ["platform/desktop", "platform/media", "platform/system"];
/** What stands beneath everything that a page shows. */
const page = [
  "common",
  "telemetry",
  "platform/desktop",
  "gateway/protocol",
  "windows",
  "renderer/base",
];
/** What every window is made of. Only the workbench has the streaming SDK and its own rooms. */
const window = [
  ...page,
  "platform/media",
  "gateway/client",
  "renderer/remote",
  "renderer/diagnosis",
  "renderer/ui",
];
const workbench = [...window, "streaming/sdk"];
const rooms = (...names) => [...workbench, ...names.map((name) => `streaming/${name}`)];
const made = ["state", "audio", "timer", "direction", "linkmic", "diagnostics", "live"];

/** Which folder of src may import from which others; from itself it always may. */
const layers = {
  common: [],
  "platform/system": ["common"],
  "platform/desktop": ["common", "platform/system"],
  "platform/media": ["common", "platform/desktop", "platform/system"],
  telemetry: ["common"],
  "gateway/protocol": ["common"],
  windows: ["common", "gateway/protocol", "platform/media"],
  localservice: ["common", "gateway/protocol"],

  // the main process and its children
  services: ["common", "telemetry", "gateway/protocol", ...platform],
  support: ["common", "telemetry", "services", "platform/system"],
  "gateway/main": ["common", "telemetry", "gateway/protocol", "platform/desktop"],
  // by the same contract as the pages, which is tables and types
  shell: [
    "common",
    "telemetry",
    "gateway/protocol",
    "gateway/main",
    "services",
    "windows",
    ...platform,
  ],

  // the pages
  "renderer/base": ["common", "telemetry", "platform/desktop", "windows"],
  "gateway/client": page,
  "renderer/remote": [...page, "gateway/client"],
  "renderer/diagnosis": [...page, "gateway/client", "renderer/remote"],
  "renderer/ui": [...page, "gateway/client", "renderer/remote"],
  "streaming/sdk": [...page, "platform/media", "gateway/client", "renderer/remote"],
  "streaming/state": workbench,
  "streaming/timer": rooms("state"),
  "streaming/direction": rooms("state"),
  "streaming/audio": rooms("state", "direction"),
  "streaming/linkmic": rooms("state", "direction", "audio"),
  "streaming/diagnostics": rooms("state", "direction", "audio"),
  "streaming/live": rooms("state", "direction", "audio", "linkmic", "diagnostics"),
  "streaming/preview": rooms(...made),
  "streaming/requests": rooms(...made, "preview"),
  "streaming/start": rooms(...made, "preview", "requests"),
  "streaming/app": rooms(...made, "preview", "requests", "start"),
  ...Object.fromEntries(readdirSync("src/pages").map((name) => [`pages/${name}`, window])),
  "pages/streaming": rooms("state", "start", "app"),
};

const boundaries = Object.entries(layers).map(([layer, others]) => {
  const allowed = [layer, ...others];
  const forbidden = Object.keys(layers).filter((name) => !allowed.includes(name));
  return {
    files: [`src/${layer}/**`],
    // the rooms of the workbench are tried together
    excludeFiles: layer.startsWith("streaming/") ? ["**/*.test.tsx"] : [],
    rules: {
      "no-restricted-imports": [
        "error",
        {
          patterns: [
            {
              regex: `^#(${forbidden.join("|")})/`,
              message: `src/${layer} may import only from ${allowed.join(", ")}.`,
            },
            {
              regex: "^\\.\\.?/",
              message: 'Name the whole path: "#common/windowType.ts".',
            },
          ],
        },
      ],
    },
  };
});

export default defineConfig({
  plugins: ["typescript", "react", "import", "unicorn", "oxc", "vitest"],
  categories: { correctness: "error", suspicious: "error" },
  options: { typeAware: true },
  ignorePatterns: ["**/*.as.ts"], // AssemblyScript
  rules: {
    "import/no-cycle": "error",
    "import/no-unassigned-import": "off",
    "import/no-named-as-default-member": "off",
    "react/react-in-jsx-scope": "off",
    "typescript/no-unsafe-type-assertion": "off",
    "typescript/unbound-method": "off", // takes every function of a plain record for a method
    "typescript/no-unsafe-class-instance-assignment": "off",
    "unicorn/require-post-message-target-origin": "off",
    "vitest/expect-expect": [
      "error",
      { assertFunctionNames: ["expect", "until*", "hold", "holdRatio"] },
    ],
    "vitest/no-standalone-expect": "off", // our test() comes from tests/program.ts
    "vitest/require-mock-type-parameters": "off",
  },
  overrides: boundaries,
});

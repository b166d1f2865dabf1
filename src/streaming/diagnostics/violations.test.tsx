import { expect, test } from "vitest";

import { DeviceKind } from "#common/deviceKind.ts";
import type { VolControl } from "#engine/models/volControl.ts";
import { startTestEngine } from "#engine/testEngine.ts";
import { createRootStore } from "#streaming/app/rootStore.tsx";
import { applyBlackScreenViolation, followViolations } from "#streaming/diagnostics/violations.ts";
import { violationStore } from "#streaming/diagnostics/violationStore.ts";

const { streaming, dialog } = createRootStore();
const engine = startTestEngine();
streaming.streamSdk = engine;
engine.addSceneByName("场景");
const covers = () => engine.getCurrentScene()?.getSourceListFlat().length;

const sound = (uuid: string, muted: boolean) => {
  const control = { uuid, muted, name: uuid, type: DeviceKind.INPUT, toJs: () => ({ uuid }) };
  const setMuted = (wish: boolean) => void (control.muted = wish);
  return Object.assign(control, { setMuted }) as unknown as VolControl;
};

test("a punishment covers and silences the live once, and gives back only what it took", () => {
  const [open, closed] = [sound("open", false), sound("closed", true)];
  engine.volControls.push(open, closed);
  const end = followViolations();
  const punishment = { isEffect: true, isSilent: "true", punishTime: 60, punishId: 7 };
  applyBlackScreenViolation(punishment);
  applyBlackScreenViolation(punishment, { showDialog: false });
  expect([covers(), open.muted, closed.muted, dialog.hasConfirm()]).toEqual([1, true, true, true]);

  applyBlackScreenViolation({ isEffect: false, punishId: 8 });
  expect(violationStore.violationData?.isEffect).toBe(true);
  applyBlackScreenViolation({ isEffect: false, punishId: 7 });
  expect([covers(), open.muted, closed.muted, dialog.hasConfirm()]).toEqual([
    0,
    false,
    true,
    false,
  ]);
  end();
});

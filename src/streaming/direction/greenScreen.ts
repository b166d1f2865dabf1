import type { Source } from "#engine/models/source.ts";
import type { ChildMessage } from "#streaming/state/childMessage.ts";

/**
 * The green screens of cameras, as the windows for them will change them. There is no such window yet:
 * nothing is changed, and whoever asks is told so.
 */
export const greenScreenHandlers = {
  /** Whether the camera has another background now. */
  onGreenBackground: (_message: ChildMessage): boolean => false,
  onGreenSetting(_message: ChildMessage): void {},
  onGreenColor(_message: ChildMessage): void {},
  onGreenSettingAdjust(_message: ChildMessage): void {},
  updateGreenScreenZone(_message: ChildMessage): void {},
  onGreenEnable(_message: ChildMessage): void {},
  onGreenWindowMounted(_message: ChildMessage): void {},
  onMattingGetLiveImage(_message: ChildMessage): void {},
};

/** Puts a picture from the web behind the host. */
export function showGreenBackground(_url: string): void {}

/** How a camera's green screen is set, for the windows that show it. */
export const getGreenScreenWindowData = (
  _camera: Source,
): Readonly<Record<string, unknown>> | undefined => undefined;

export interface GreenAiAnswer {
  type: "error" | "info" | "confirm";
  message: string;
}

/** Better parameters, worked out by the service from pictures of the camera. */
export async function greenScreenAiAdjust(camera: Source | undefined): Promise<GreenAiAnswer> {
  const message = camera ? "服务异常，请稍后重试" : "当前场景中未添加摄像头元素";
  return { type: "error", message };
}

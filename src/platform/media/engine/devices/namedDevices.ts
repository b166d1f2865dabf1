import type { Device } from "#platform/media/programme/running.ts";

/** Devices of one kind, as the mixer and the editors list them. */
export async function namedDevices(kind: MediaDeviceKind): Promise<Device[]> {
  const devices = await navigator.mediaDevices.enumerateDevices();
  return devices.flatMap(({ kind: its, deviceId, label }) =>
    its === kind && deviceId ? [{ id: deviceId, name: label || deviceId }] : [],
  );
}

/** The id of the device that a setting names: by its id, or by its name, since another day gives other ids. */
export async function deviceIdOf(kind: MediaDeviceKind, value: string): Promise<string> {
  const devices = await namedDevices(kind);
  const device =
    devices.find(({ id }) => id === value) ??
    devices.find(({ id }) => value.endsWith(`:${id}`)) ??
    devices.find(({ name }) => value === name || value.startsWith(`${name}:`));
  if (!device) throw new DOMException(`there is no device "${value}"`, "NotFoundError");
  return device.id;
}

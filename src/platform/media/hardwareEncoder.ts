/** Whether a graphics card of this machine can encode the stream. */
export async function hasHardwareEncoder(): Promise<boolean> {
  const { supported } = await VideoEncoder.isConfigSupported({
    codec: "avc1.4d001f",
    width: 720,
    height: 1280,
    hardwareAcceleration: "prefer-hardware",
  });
  return supported === true;
}

/** For tests: silence as a film's address, 8000 samples a second of 8 bits. */
export function silence(seconds: number): string {
  // One byte a sample: 0.2 seconds make 1600 bytes.
  const size = seconds * 8000;
  const head = new DataView(new ArrayBuffer(44));
  const words = { 0: "RIFF", 8: "WAVE", 12: "fmt ", 36: "data" };
  for (const [at, word] of Object.entries(words))
    new Uint8Array(head.buffer).set(new TextEncoder().encode(word), Number(at));
  for (const [at, value] of [
    [4, 36 + size],
    [16, 16],
    [24, 8000],
    [28, 8000],
    [40, size],
  ] as const)
    head.setUint32(at, value, true);
  for (const [at, value] of [
    [20, 1],
    [22, 1],
    [32, 1],
    [34, 8],
  ] as const)
    head.setUint16(at, value, true);
  // Samples of 8 bits are unsigned, so silence is the middle, 128, and not 0.
  return URL.createObjectURL(new Blob([head, new Uint8Array(size).fill(128)]));
}

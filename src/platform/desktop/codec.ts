/**
 * Messages as text. Beside JSON's own values it carries what messages need and JSON lacks: byte
 * arrays, dates, big integers, and `undefined` in argument lists.
 */

declare function btoa(binary: string): string;
declare function atob(text: string): string;

const MARKS = ["$bytes", "$date", "$big", "$none"] as const;

export function encode(value: unknown): string {
  return JSON.stringify(value, function replace(this: Record<string, unknown>, key, given) {
    const raw = this[key]; // before toJSON
    if (raw instanceof Date) return { $date: raw.getTime() };
    if (typeof raw === "bigint") return { $big: String(raw) };
    if (raw instanceof ArrayBuffer) return { $bytes: base64(new Uint8Array(raw)) };
    if (ArrayBuffer.isView(raw))
      return { $bytes: base64(new Uint8Array(raw.buffer, raw.byteOffset, raw.byteLength)) };
    if (raw === undefined && Array.isArray(this)) return { $none: true };
    return given as unknown;
  });
}

export function decode(text: string): unknown {
  if (!text.includes('"$')) return JSON.parse(text);
  return JSON.parse(text, (_, value: unknown) => {
    if (typeof value !== "object" || value === null) return value;
    const [name = "", ...others] = Object.keys(value);
    if (others.length > 0 || !MARKS.includes(name as (typeof MARKS)[number])) return value;
    const content = (value as Record<string, unknown>)[name];
    if (name === "$date") return new Date(Number(content));
    if (name === "$big") return BigInt(String(content));
    if (name === "$bytes") return fromBase64(String(content));
    return undefined;
  });
}

const CHUNK = 0x8000; // longer argument lists overflow the stack

function base64(bytes: Uint8Array): string {
  let binary = "";
  for (let start = 0; start < bytes.length; start += CHUNK)
    binary += String.fromCharCode(...bytes.subarray(start, start + CHUNK));
  return btoa(binary);
}

function fromBase64(text: string): Uint8Array {
  const binary = atob(text);
  const bytes = new Uint8Array(binary.length);
  for (let index = 0; index < binary.length; index++) bytes[index] = binary.charCodeAt(index);
  return bytes;
}

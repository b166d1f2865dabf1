import { randomUUID } from "node:crypto";
import { writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";

/** Writes a file that the caller deletes once he has used it, and that no other user can read. */
export async function handOver(content: Uint8Array, extension: string): Promise<string> {
  const path = join(tmpdir(), `workbench-${randomUUID()}.${extension}`);
  await writeFile(path, content, { mode: 0o600, flag: "wx" });
  return path;
}

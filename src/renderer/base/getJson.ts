/** The JSON that lies at an address; fails on any other answer, and when none comes in time. */
export async function getJson<Content>(address: string, milliseconds = 30_000): Promise<Content> {
  const response = await fetch(address, { signal: AbortSignal.timeout(milliseconds) });
  if (!response.ok) throw new Error(`${address} answered with ${response.status}`);
  return (await response.json()) as Content;
}

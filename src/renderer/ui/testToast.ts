import { expect } from "vitest";
import { page } from "vitest/browser";

/** Looks for the toast while its cause still runs: a test may hear of the end only when the toast has gone. */
export async function seeToast(words: string, cause: Promise<void>): Promise<void> {
  const isSeen = () => expect.element(page.getByText(words)).toBeVisible();
  await Promise.all([isSeen(), cause]);
}

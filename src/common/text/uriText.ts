import { textOf } from "#common/text/textForm.ts";

/** The service sends texts URI-encoded, or plain ones in which "%" stands for itself. */
export function decodeUriText(text: unknown): string {
  try {
    return decodeURIComponent(textOf(text));
  } catch {
    return textOf(text);
  }
}

/*
 * Feeds phonesAfter a table of reports, applies each to the same two phones and compares the whole
 * answer, event included.
 */
import { expect, test } from "vitest";

import { type Phone, phonesAfter } from "#pages/sourceEdit/camera/phones.ts";

/**
 * The cast lets a row carry state 9, which the type forbids; the first row expects it to come back
 * as 2.
 */
const phone = (device_uuid: string, conn_state: number) =>
  ({ device_model: device_uuid, device_uuid, conn_state }) as Phone;
/**
 * Both start at 2, so rows expecting `two` show that the list kept its contents.
 */
const two = [phone("a", 2), phone("b", 2)];

test.each<[string, unknown, readonly Phone[], string | undefined]>([
  [
    "the phones that are there",
    { method: "0", result: [phone("c", 9)] },
    [phone("c", 2)],
    undefined,
  ],
  [
    "a phone that is there now",
    { method: "1", result: [phone("b", 1)] },
    [two[0]!, phone("b", 1)],
    "connected",
  ],
  [
    "a phone that nobody knows",
    { method: "3", result: JSON.stringify([phone("x", 3)]) },
    two,
    undefined,
  ],
  ["a connection that failed", { method: "4", result: "" }, two, "failed"],
  ["a phone that does not trust this machine", { method: "5" }, two, "not trusted"],
  ["a text that is none", "{", two, undefined],
])("%s", (_, report, phones, event) => {
  // An object is sent as JSON, so the third row's result is parsed twice.
  const text = typeof report === "string" ? report : JSON.stringify(report);
  expect(phonesAfter(two, text)).toEqual({ phones, ...(event && { event }) });
});

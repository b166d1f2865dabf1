import { expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { page, userEvent } from "vitest/browser";

import { Frame } from "#renderer/ui/Frame.tsx";
import { NumberField } from "#renderer/ui/NumberField.tsx";

test.each<[string, number[][]]>([
  ["99", [[50]]],
  ["-7.5", [[-7.5]]],
  ["8{ArrowUp}", [[9]]],
  ["-", []],
  ["", []],
])("%j typed into a number's field tells %j", async (typed, told) => {
  const onChange = vi.fn();
  await render(
    <Frame>
      <NumberField label="x" min={-50} max={50} value={5} onChange={onChange} />
    </Frame>,
  );
  const field = page.getByLabelText("x");
  await field.click();
  await userEvent.keyboard("{Control>}a{/Control}{Backspace}");
  if (typed) await userEvent.keyboard(typed);
  await userEvent.keyboard("{Enter}");
  expect(onChange.mock.calls).toEqual(told);
});

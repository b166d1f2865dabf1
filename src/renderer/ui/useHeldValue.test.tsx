import { Slider } from "@mantine/core";
import { expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { userEvent } from "vitest/browser";

import { Frame } from "#renderer/ui/Frame.tsx";
import { useHeldValue } from "#renderer/ui/useHeldValue.ts";

const onSet = vi.fn();

function Volume({ told }: { told: number }) {
  return <Slider thumbLabel="音量" {...useHeldValue(told, onSet)} />;
}

const shown = (told: number) => (
  <Frame>
    <Volume told={told} />
  </Frame>
);

test("keys that are faster than the answer go on from the slider's own value", async () => {
  const screen = await render(shown(50));
  const slider = screen.getByRole("slider");
  await userEvent.tab();
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] }); // a busy machine types slowly
  await userEvent.keyboard("{ArrowRight}{ArrowRight}{ArrowRight}");
  vi.useRealTimers();
  expect(onSet.mock.calls).toEqual([[51], [52], [53]]);

  await screen.rerender(shown(53));
  await screen.rerender(shown(20));
  await expect.element(slider).toHaveAttribute("aria-valuenow", "20");
});

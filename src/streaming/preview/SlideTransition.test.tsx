/*
 * Checks that the slide buttons react to a changed setting while they are on the page. The source
 * is edited after rendering, without a new render call.
 */
import { expect, test } from "vitest";
import { render } from "vitest-browser-react";

import { SourceType } from "#common/sources.ts";
import { Frame } from "#renderer/ui/Frame.tsx";
import { addSource } from "#streaming/direction/newSources/addSources.ts";
import { SlideTransition } from "#streaming/preview/SlideTransition.tsx";
import { startTestEngine } from "#streaming/sdk/testEngine.ts";
import { createRootStore } from "#streaming/state/rootStore.tsx";

test("the buttons of a slide show follow its editor", async () => {
  const { streaming } = createRootStore();
  const streamSdk = startTestEngine();
  streaming.streamSdk = streamSdk;
  streamSdk.addSceneByName("场景");
  const files = ["/1.png", "/2.png"].map((value) => ({ value }));
  // Without loop the first slide has nothing before it, so the previous button begins disabled.
  const slides = addSource(streamSdk, SourceType.SLIDERSHOW, "幻灯片", { files, loop: false });
  const page = await render(
    <Frame>
      <SlideTransition source={slides} />
    </Frame>,
  );
  const previous = page.getByRole("button", { name: "上一张" });
  await expect.element(previous).toBeDisabled();
  // Same source, same index: loop alone has to enable the button, which needs the component to
  // observe the settings.
  slides.change({ loop: true });
  await expect.element(previous).toBeEnabled();
});

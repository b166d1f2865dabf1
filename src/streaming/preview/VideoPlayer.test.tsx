import { expect, test } from "vitest";
import { render } from "vitest-browser-react";

import { SourceType } from "#common/sources.ts";
import { Frame } from "#renderer/ui/Frame.tsx";
import { addSource } from "#streaming/direction/newSources/addSources.ts";
import { VideoPlayer } from "#streaming/preview/VideoPlayer.tsx";
import { main, startTestEngine } from "#streaming/sdk/testEngine.ts";
import { createRootStore } from "#streaming/state/rootStore.tsx";

const plays = () => main.asked.filter((asked) => JSON.stringify(asked).includes('"play"')).length;

test("a film that is over does not begin again because it is selected, only with its button", async () => {
  const { streaming } = createRootStore();
  const streamSdk = startTestEngine();
  streaming.streamSdk = streamSdk;
  streamSdk.addSceneByName("场景");
  const film = addSource(streamSdk, SourceType.MEDIA, "片头.mp4", {});
  main.report({ sources: { [film.uuid]: { isCleared: true } } });
  const page = await render(
    <Frame>
      <VideoPlayer source={film} />
    </Frame>,
  );
  expect(plays()).toBe(0);
  await page.getByRole("button", { name: "播放" }).click();
  expect(plays()).toBe(1);
});

import { expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";

import { Frame } from "#renderer/ui/Frame.tsx";
import { MicroModule } from "#renderer/ui/MicroModule.tsx";

/** Says "ready", and once more when it has heard its properties, as a page does that loads itself anew. */
const page = `<script>
  let heard = 0;
  const say = (message) => parent.postMessage(message, "*");
  onmessage = ({ data }) => {
    say(null);
    say({ type: "call", path: "tell", args: [data.properties.liveId, ++heard] });
    if (heard === 1) say({ type: "ready" });
  };
  say({ type: "ready" });
</script>`;

test("a page of the service gets its properties each time that it is ready", async () => {
  const tell = vi.fn();
  await render(
    <Frame>
      <MicroModule
        name="test"
        url={[URL.createObjectURL(new Blob([page], { type: "text/html" }))]}
        properties={{ liveId: "7", tell }}
      />
    </Frame>,
  );
  await expect
    .poll(() => tell.mock.calls)
    .toEqual([
      ["7", 1],
      ["7", 2],
    ]);
});

import { expect, test } from "vitest";
import { render } from "vitest-browser-react";

import { memoryStoreFiles } from "#common/memoryStoreFiles.ts";
import { openStores } from "#common/openStores.ts";
import { type StoreValueOptions, useStoreValue } from "#renderer/base/useStoreValue.ts";

test.each<[StoreValueOptions, string[]]>([
  [{}, ["60", "30", "15"]],
  [{ once: true }, ["60", "30", "30"]],
  [{ disableListen: true }, ["60", "60", "60"]],
])("a view with %j follows the store as asked", async (options, shown) => {
  const { featureSwitchStore } = openStores(memoryStoreFiles());
  function Rate() {
    const [rate, setRate] = useStoreValue(featureSwitchStore, "webglPlayerFrameRate", options);
    return <button onClick={() => setRate(rate === 60 ? 30 : 15)}>{rate}</button>;
  }
  const { getByRole } = await render(<Rate />);
  await expect.element(getByRole("button")).toHaveTextContent(shown[0]!);
  await getByRole("button").click();
  await expect.element(getByRole("button")).toHaveTextContent(shown[1]!);
  featureSwitchStore.set("webglPlayerFrameRate", 15);
  await expect.element(getByRole("button")).toHaveTextContent(shown[2]!);
});

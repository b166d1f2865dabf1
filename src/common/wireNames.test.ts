import { expect, test } from "vitest";

import { IpcChannel } from "#common/ipcChannel.ts";
import { StoreKey } from "#common/storeKey.ts";

/** Both tables are spoken by stored files and hosted pages: a slip of a finger loses data or messages. */
test.each([
  {
    table: IpcChannel,
    irregular: [
      "SEND_TO_MYSEFT",
      "EVENT_UPDATE_SILENCT_STATUS",
      "EVENT_BM_LIVE_ERROR_CORRECTION",
      "EVENT_GREEN_COLOR",
      "EVENT_LYRIC_HELPER",
    ],
  },
  {
    table: StoreKey,
    irregular: [
      "MAIN_PROCESS_PID",
      "CRASH_PROCESS_PID",
      "STEAMING_WIN_ID",
      "STREAMIING_WIN_SIZE_X",
      "BEAUTY_CONFIG",
      "RELOAD_PAGE_LAST_TIME",
      "JS_HEAP_MEM_LIMIT_CONFIG",
      "EFFECT_CONFIG",
    ],
  },
])("names and values of a wire table belong together", ({ table, irregular }) => {
  const rows = Object.entries(table);
  expect(new Set(rows.map(([, value]) => value)).size).toBe(rows.length);
  const odd = rows.filter(([name, value]) => {
    const kebab = name
      .replace(table === IpcChannel ? /^EVENT_/ : "", "")
      .toLowerCase()
      .replaceAll("_", "-");
    return value !== name && value !== kebab;
  });
  expect(odd.map(([name]) => name).toSorted()).toEqual(irregular.toSorted());
});

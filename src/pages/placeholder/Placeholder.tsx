import { useEffect, useState } from "react";

import type { WindowType } from "#common/windowType.ts";
import { mountArguments } from "#renderer/base/mountArguments.ts";
import { WindowFrame } from "#renderer/ui/WindowFrame.tsx";

/** Stands in every window whose own page is not built yet, and names it. */
export function Placeholder() {
  const page = location.pathname.slice(1).replace(/\.html$/, "") as WindowType;
  const [pageData, setPageData] = useState<unknown>();
  useEffect(() => {
    void mountArguments.then((given) => setPageData(given.pageData));
  }, []);
  return (
    <WindowFrame type={page} args={pageData} title={page} enableMaxmize>
      {null}
    </WindowFrame>
  );
}

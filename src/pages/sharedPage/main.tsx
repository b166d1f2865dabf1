import "@mantine/core/styles.layer.css";
import "#renderer/ui/global.css";
import { createRoot } from "react-dom/client";

import { SharedPage } from "#pages/sharedPage/SharedPage.tsx";
import { Look } from "#renderer/ui/Frame.tsx";

// the page that comes takes the root of its own
const waiting = document.createElement("div");
document.body.prepend(waiting);
createRoot(waiting).render(
  <Look>
    <SharedPage />
  </Look>,
);

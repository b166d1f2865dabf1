import "@mantine/core/styles.layer.css";
import "#renderer/ui/global.css";
import { createRoot } from "react-dom/client";

import { SharedPage } from "#pages/shared-page-modal/SharedPage.tsx";
import { Look } from "#renderer/ui/mount.tsx";

// the page that comes takes the root of its own
const waiting = document.getElementById("waiting");
if (!waiting) throw new Error("index.html has no #waiting");
createRoot(waiting).render(
  <Look>
    <SharedPage />
  </Look>,
);

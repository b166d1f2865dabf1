import { HostedPage } from "#pages/iframe-modal/HostedPage.tsx";
import { openPage } from "#renderer/ui/openPage.tsx";

openPage(<HostedPage />);

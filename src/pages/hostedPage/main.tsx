import { HostedPage } from "#pages/hostedPage/HostedPage.tsx";
import { openPage } from "#renderer/ui/openPage.tsx";

openPage(<HostedPage />);

import { HostedPage } from "#pages/iframe-modal/HostedPage.tsx";
import { mount } from "#renderer/ui/mount.tsx";

mount(<HostedPage />);

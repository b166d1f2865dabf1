import { ClientUpdater } from "#pages/client-updater/ClientUpdater.tsx";
import { openPage } from "#renderer/ui/openPage.tsx";

openPage(<ClientUpdater />);

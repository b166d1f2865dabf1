import { ClientUpdater } from "#pages/clientUpdater/ClientUpdater.tsx";
import { openPage } from "#renderer/ui/openPage.tsx";

openPage(<ClientUpdater />);

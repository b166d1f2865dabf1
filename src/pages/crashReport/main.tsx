import { CrashReport } from "#pages/crashReport/CrashReport.tsx";
import { openPage } from "#renderer/ui/openPage.tsx";

openPage(<CrashReport />);

import { CrashReport } from "#pages/crash-report/CrashReport.tsx";
import { openPage } from "#renderer/ui/openPage.tsx";

openPage(<CrashReport />);

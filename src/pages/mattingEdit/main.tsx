import { MattingEdit } from "#pages/mattingEdit/MattingEdit.tsx";
import { openPage } from "#renderer/ui/openPage.tsx";

openPage(<MattingEdit />);

import { MattingEdit } from "#pages/matting-edit/MattingEdit.tsx";
import { openPage } from "#renderer/ui/openPage.tsx";

openPage(<MattingEdit />);

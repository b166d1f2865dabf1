import { TransformEditor } from "#pages/transformEditor/TransformEditor.tsx";
import { openPage } from "#renderer/ui/openPage.tsx";

openPage(<TransformEditor />);

import { TransformEditor } from "#pages/transform-editor/TransformEditor.tsx";
import { openPage } from "#renderer/ui/openPage.tsx";

openPage(<TransformEditor />);

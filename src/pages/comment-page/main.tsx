import { CommentPanel } from "#pages/comment-page/CommentPanel.tsx";
import { openPage } from "#renderer/ui/openPage.tsx";

openPage(<CommentPanel />);

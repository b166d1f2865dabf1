import { MusicPlayer } from "#pages/musicPlayer/MusicPlayer.tsx";
import { openPage } from "#renderer/ui/openPage.tsx";

openPage(<MusicPlayer />);

import { MusicPlayer } from "#pages/audio-player/MusicPlayer.tsx";
import { openPage } from "#renderer/ui/openPage.tsx";

openPage(<MusicPlayer />);

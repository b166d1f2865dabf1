import { SoundBoard } from "#pages/atmosphere-audio-material/SoundBoard.tsx";
import { openPage } from "#renderer/ui/openPage.tsx";

openPage(<SoundBoard />);

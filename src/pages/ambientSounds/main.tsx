import { SoundBoard } from "#pages/ambientSounds/SoundBoard.tsx";
import { openPage } from "#renderer/ui/openPage.tsx";

openPage(<SoundBoard />);

import { VoiceBroadcast } from "#pages/audio-playout/VoiceBroadcast.tsx";
import { openPage } from "#renderer/ui/openPage.tsx";

openPage(<VoiceBroadcast />);

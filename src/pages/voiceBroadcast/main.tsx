import { VoiceBroadcast } from "#pages/voiceBroadcast/VoiceBroadcast.tsx";
import { openPage } from "#renderer/ui/openPage.tsx";

openPage(<VoiceBroadcast />);

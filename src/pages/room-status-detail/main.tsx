import { RoomStatus } from "#pages/room-status-detail/RoomStatus.tsx";
import { openPage } from "#renderer/ui/openPage.tsx";

openPage(<RoomStatus />);

/*
 * Starts the page by handing the RoomStatus component to openPage.
 */
import { RoomStatus } from "#pages/roomStatus/RoomStatus.tsx";
import { openPage } from "#renderer/ui/openPage.tsx";

openPage(<RoomStatus />);

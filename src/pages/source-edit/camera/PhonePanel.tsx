import { NotYet } from "#renderer/ui/NotYet.tsx";

/** A phone in the place of a camera. */
export const PhonePanel = () => <NotYet name="手机摄像头" />;

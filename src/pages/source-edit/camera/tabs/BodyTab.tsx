import { NotYet } from "#renderer/ui/NotYet.tsx";

/** The figure, and the length of the legs. */
export const BodyTab = () => <NotYet name="美体设置" />;

import { NotYet } from "#renderer/ui/NotYet.tsx";

/** Beauty and face shape. */
export const BeautyTab = () => <NotYet name="美颜设置" />;

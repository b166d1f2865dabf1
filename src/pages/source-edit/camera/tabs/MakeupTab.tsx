import { NotYet } from "#renderer/ui/NotYet.tsx";

/** Whole looks, and makeup for one part of the face. */
export const MakeupTab = () => <NotYet name="美妆设置" />;

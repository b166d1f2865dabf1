import { NotYet } from "#renderer/ui/NotYet.tsx";

/** The green screen behind the host. */
export const GreenTab = () => <NotYet name="绿幕设置" />;

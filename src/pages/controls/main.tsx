import { Controls } from "#pages/controls/Controls.tsx";
import { mount } from "#renderer/ui/mount.tsx";

mount(<Controls />);

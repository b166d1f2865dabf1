import { Workbench } from "#pages/streaming/Workbench.tsx";
import { mount } from "#renderer/ui/mount.tsx";

mount(<Workbench />);

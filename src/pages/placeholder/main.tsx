import { Placeholder } from "#pages/placeholder/Placeholder.tsx";
import { mount } from "#renderer/ui/mount.tsx";

mount(<Placeholder />);

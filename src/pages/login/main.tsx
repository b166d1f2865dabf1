import { Login } from "#pages/login/Login.tsx";
import { mount } from "#renderer/ui/mount.tsx";

mount(<Login />);

import { Login } from "#pages/login/Login.tsx";
import { mount } from "#renderer/ui/openPage.tsx";

mount(<Login />);

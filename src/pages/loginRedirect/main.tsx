import { LoginRedirect } from "#pages/loginRedirect/LoginRedirect.tsx";
import { mount } from "#renderer/ui/openPage.tsx";

mount(<LoginRedirect />);

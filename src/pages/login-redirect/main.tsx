import { LoginRedirect } from "#pages/login-redirect/LoginRedirect.tsx";
import { mount } from "#renderer/ui/openPage.tsx";

mount(<LoginRedirect />);

import { LoginRedirect } from "#pages/login-redirect/LoginRedirect.tsx";
import { mount } from "#renderer/ui/mount.tsx";

mount(<LoginRedirect />);

import { Container } from "#pages/streamingContainer/Container.tsx";
import { errorTracker } from "#renderer/base/errorTracker.ts";
import { mount } from "#renderer/ui/openPage.tsx";

mount(<Container />);
errorTracker.reinstall();

import { Container } from "#pages/streaming-container/Container.tsx";
import { errorTracker } from "#renderer/base/errorTracker.ts";
import { mount } from "#renderer/ui/openPage.tsx";

mount(<Container />);
errorTracker.reinstall();

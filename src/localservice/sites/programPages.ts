import { cors } from "hono/cors";

import { settings } from "#common/settings.ts";

/** The program's windows come from a server of its own; requests on their behalf name the live platform. */
const isProgramPage = (origin: string): boolean => {
  const host = URL.canParse(origin) ? new URL(origin).hostname : "";
  return host === "localhost" || host.endsWith(`.${settings.domain}`);
};

/** Pages of the program and of the service may read the answers with the host's login, no others. */
export const forProgramPages = () =>
  cors({ origin: (origin) => (isProgramPage(origin) ? origin : null), credentials: true });

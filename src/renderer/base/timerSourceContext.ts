import { createContext } from "react";

/** What the components of the timer source's editor share. */
export const TimerSourceContext = createContext<Record<string, unknown>>({});

import { gatewayCalls } from "#gateway/protocol/gatewayCalls.ts";
import { RetText } from "#gateway/protocol/ret.ts";
import type { Fault } from "#localservice/faults.ts";
import { subject } from "#localservice/subject.ts";

const named = (names: object) => Object.fromEntries(Object.keys(names).map((name) => [name, name]));

/** What can go wrong with any request. */
const gatewaySubject = subject({
  title: "Requests that fail",
  open: ({ faults, flood, tokens }) => ({
    answers: { fetchServiceTime: () => ({ t: String(Date.now()) }) },
    switches: {
      expireTokens: () => tokens.expireAll(),
      addFault: (fault: Fault) => faults.add(fault),
      clearFaults: () => faults.clear(),
      limitCalls: ({ perSecond }: { perSecond: number }) => {
        flood.callsPerSecond = perSecond;
      },
    },
    buttons: [
      {
        text: "Do it",
        switch: "addFault",
        fields: {
          call: { label: "Call", options: { "": "any call", ...named(gatewayCalls) } },
          answer: {
            label: "Answer",
            options: {
              "": "answers as always",
              RUBBISH: "gets rubbish",
              CUT: "loses its connection",
              ...named(RetText),
            },
          },
          path: { label: "or a path: /computing-power" },
          delay: { label: "after ms", type: "number" },
          times: { label: "times", type: "number" },
        },
      },
      { text: "Forget what waits", switch: "clearFaults" },
      { text: "Expire all gateway tokens", switch: "expireTokens" },
    ],
  }),
});
export default gatewaySubject;
declare module "#localservice/subject.ts" {
  interface Subjects {
    gateway: typeof gatewaySubject;
  }
}

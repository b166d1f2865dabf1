import {
  askHost,
  joinContest,
  refuseCall,
  showOnePicture,
  takeCall,
} from "#streaming/linkmic/answerCall.ts";
import type { CallOrder } from "#streaming/linkmic/callStep.ts";
import { goBack } from "#streaming/linkmic/reconnect.ts";
import { callSomebody, prepareCall, reportRefusal } from "#streaming/linkmic/startLinkmic.ts";
import { endCall } from "#streaming/linkmic/stopLinkmic.ts";
import { reportContest } from "#streaming/state/contestReports.ts";
import { rootStore } from "#streaming/state/rootStore.tsx";

/** Carries out what follows for the host's calls: nothing else in the workbench opens, joins or ends a room. */
export function carryOutCall(order: CallOrder): void {
  switch (order.do) {
    case "prepare":
      void prepareCall(order.choice, order.wish);
      break;
    case "call":
      callSomebody(order.choice, order.word, order.made);
      break;
    case "dropContest":
      reportContest(rootStore().linkmic, { what: "end", pkId: order.contest.pkId });
      break;
    case "reportRefusal":
      reportRefusal(order.choice, order.reason);
      break;
    case "ask":
      askHost(order.call);
      break;
    case "refuse":
      refuseCall(order.call, order.reason);
      break;
    case "showOnePicture":
      showOnePicture(order.call, order.wish);
      break;
    case "joinContest":
      void joinContest(order.call, order.wish);
      break;
    case "take":
      takeCall(order.call, order.word, order.times);
      break;
    case "end":
      endCall(order.code);
      break;
    case "goBack":
      goBack(order.room, order.word);
  }
}

import { textOf } from "#common/text.ts";
import { linkmicApi } from "#gateway/client/api/linkmicApi.ts";
import type { ContestReport } from "#platform/media/programme/call.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { loginId } from "#streaming/sdk/usageReports.ts";
import type { LinkmicStore } from "#streaming/state/linkmicStore.ts";

type Notes = Pick<LinkmicStore, "notes" | "note">;

/** What the service is to hear of a contest of two stays in the record until it has, also when this page dies. */
export function reportContest(linkmic: Notes, report: ContestReport): void {
  linkmic.note({ unreported: [...(linkmic.notes.unreported ?? []), report] });
  void sendReports(linkmic);
}

let isSending = false;

/** Also what an earlier page could not say. */
export async function sendReports(linkmic: Notes): Promise<void> {
  if (isSending) return;
  isSending = true;
  const failed = new Set<ContestReport>();
  const next = () => linkmic.notes.unreported?.find((report) => !failed.has(report));
  for (let report = next(); report; report = next()) {
    const said = report;
    try {
      await say(said);
      linkmic.note({ unreported: linkmic.notes.unreported?.filter((one) => one !== said) });
    } catch (error) {
      failed.add(said);
      rendererLogger.info("[linkmic]contest is not reported", said.what, said.pkId, error);
    }
  }
  isSending = false;
}

async function say(report: ContestReport): Promise<unknown> {
  const { pkId } = report;
  if (report.what === "end") return linkmicApi.endPkGame({ pkId });
  const score = report.score ?? (await finalScore(pkId));
  return linkmicApi.reportPkScore({
    pkId,
    liveId: report.liveId,
    ourScore: Number(score[textOf(loginId())] ?? 0),
    opponentScore: Number(score[report.opponent] ?? 0),
  });
}

async function finalScore(pkId: ContestReport["pkId"]) {
  const { model } = await linkmicApi.queryPkGame({ pkId });
  return model?.bbLinkPkGameDTO?.gameResult?.score ?? {};
}

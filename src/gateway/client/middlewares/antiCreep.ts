import { isMarketplaceOrigin, settings } from "#common/settings.ts";
import { MiddlewareFrameDialog } from "#gateway/client/middlewares/frameDialog.ts";
import { config } from "#gateway/client/vgate/config.ts";
import { cookieIn, writeCookie } from "#gateway/client/vgate/cookieText.ts";
import { FailureText, VgateFailure } from "#gateway/client/vgate/record.ts";
import type { Middleware, VgateRequest } from "#gateway/client/vgate/vgateRequest.ts";
import type { VerificationDemand, VerificationResult } from "#gateway/protocol/answer.ts";
import { GatewayCookie } from "#gateway/protocol/cookies.ts";
import { RetMark, retHolds } from "#gateway/protocol/ret.ts";

/** So often in a row does a call answer the question whether a crawler calls. */
const MOST_CRAWLER_CHECKS = 3;
/** Scripts against bots that leave `{load, init}` in the page under these names. */
const securityModules = ["tallyx", "korrin"];

/** Answers the gateway's doubts about the caller: reports the page, or has the host prove himself. */
export const antiCreepMiddleware: Middleware = async function antiCreepMiddleware(next) {
  await next();
  const { options, params } = this;
  const answer = options.retJson;
  if (!answer || !(options.H5Request || params.forceAntiCreep === true)) return;
  if (!config.AntiCreep && options.AntiCreep === false) return;

  if (retHolds(answer.ret, RetMark.CHECK_SCRIPT) && answer.uuid && answer.serid) {
    options.crawlerChecks = (options.crawlerChecks ?? 0) + 1;
    if (options.crawlerChecks > MOST_CRAWLER_CHECKS) return;
    reportPage(answer.uuid, answer.serid);
    await this.repeat();
    return;
  }
  const demand = Object(answer.data) as Partial<VerificationDemand>;
  if (retHolds(answer.ret, RetMark.VERIFICATION, RetMark.ASSISTANCE) && demand.url)
    await verify(this, { ...demand, url: demand.url });
};

let asking: Promise<object> | undefined;

async function verify(request: VgateRequest, demand: VerificationDemand): Promise<void> {
  const { params, options } = request;
  const saved = options.saveAntiCreepToken
    ? fieldsIn(cookieIn(document.cookie, GatewayCookie.VERIFICATION))
    : undefined;
  if (saved && !Object.keys(saved).some((name) => name in params)) {
    Object.assign(params, saved);
    return request.repeat();
  }
  // what else is asked meanwhile, he answers with the same
  asking ??= askHost(demand).finally(() => {
    asking = undefined;
  });
  const fields = await asking;
  Object.assign(params, fields);
  if (!options.saveAntiCreepToken) return request.repeat();
  writeCookie(GatewayCookie.VERIFICATION, JSON.stringify(fields));
  location.reload();
  return undefined;
}

/** Completes with what the verification's page hands over. */
function askHost(demand: VerificationDemand): Promise<object> {
  const dialog = new MiddlewareFrameDialog(demand);
  const { src } = dialog.frame;
  const asked = URL.canParse(src) ? new URL(src).origin : undefined;
  return new Promise((resolve, reject) => {
    const listening = new AbortController();
    dialog.overlay.addEventListener("close", () => {
      listening.abort();
      reject(new VgateFailure(FailureText.USER_INPUT_CANCEL));
    });
    const receive = ({ source, origin, data }: MessageEvent<unknown>) => {
      if (source !== dialog.frame.contentWindow) return;
      // a link may have led the frame elsewhere; the check itself may go on at another of the marketplace's names
      if (origin !== asked && !isMarketplaceOrigin(origin)) return;
      const message = fieldsIn(data) as Partial<VerificationResult> | undefined;
      if (message?.type !== "child") return;
      listening.abort();
      dialog.hide();
      const fields = fieldsIn(percentDecoded(message.content));
      if (fields) resolve(fields);
      else reject(new VgateFailure(FailureText.USER_INPUT_FAILURE));
    };
    addEventListener("message", receive, { signal: listening.signal });
  });
}

/** The record in JSON text, which may be wrapped in JSON text once more. */
function fieldsIn(text: unknown): Record<string, unknown> | undefined {
  try {
    let value: unknown = typeof text === "string" ? JSON.parse(text) : undefined;
    if (typeof value === "string") value = JSON.parse(value);
    return typeof value === "object" && value !== null
      ? (value as Record<string, unknown>)
      : undefined;
  } catch {
    return undefined;
  }
}

function percentDecoded(text: unknown): string | undefined {
  try {
    return decodeURIComponent(String(text));
  } catch {
    return undefined;
  }
}

function reportPage(uuid: string, serid: string): void {
  try {
    const fields = {
      ext: 200,
      uuid,
      serid,
      lomar: "_lomar_data2" in globalThis,
    };
    const query = new URLSearchParams(
      Object.entries(fields).map(([name, value]) => [name, String(value)]),
    );
    let address = `${settings.crawlerReportAddress}?${query.toString()}`;
    if (location.href) address += `&href==${encodeURIComponent(location.href.slice(0, 128))}`;
    for (const name of securityModules) {
      const marker = (globalThis as Record<string, unknown>)[name] as
        | { load?: unknown; init?: unknown }
        | undefined;
      if (marker)
        address += `&${name}_load=${String(marker.load)}&${name}_init=${String(marker.init)}`;
    }
    new Image().src = address;
  } catch (error) {
    console.error("上报异常", error);
  }
}

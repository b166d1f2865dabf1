import { ability, isAvailable } from "#gateway/client/ability/abilities.ts";
import { pageGlobals } from "#gateway/client/vgate/pageGlobals.ts";

/**
 * Logins that a phone app makes for the pages it shows. Each completes with the login's outcome, or
 * with the address to which the page must go instead. No page in a window of ours comes here.
 */
export type ContainerOutcome = { result: LoginOutcome; reason?: string } | { leaveFor: string };

export type LoginOutcome = "SUCCESS" | "CANCEL" | "FAILURE";

export interface ContainerLogin {
  site: string;
  scene: string;
  /** Where the page signs in by itself, for the site and for the marketplace. */
  address: string;
  marketplaceAddress: string;
}

/** The app's bridge, each call with how it ended; nothing where there is none. */
function callApp(plugin: string, method: string, payload: object) {
  const bridge = pageGlobals.lib?.zephrin;
  if (!bridge) return undefined;
  return new Promise<{ done: boolean; answer: unknown; ret: string }>((resolve) => {
    const end = (done: boolean) => (answer: unknown) => {
      const { ret } = Object(answer) as { ret?: string | string[] };
      resolve({ done, answer, ret: [ret ?? ""].flat().join(",") });
    };
    bridge.call(plugin, method, payload, end(true), end(false));
  });
}

/** The app itself asks for the account. */
export async function nativeLogin({ address }: ContainerLogin): Promise<ContainerOutcome> {
  if (isAvailable(ability.user.login)) {
    try {
      await ability.user.login({ autoLoginOnly: false });
      return { result: "SUCCESS" };
    } catch (error) {
      console.error("[lib-login]", error);
      return { result: "CANCEL" };
    }
  }
  const called = await callApp("qsuKXJSBridge", "sdkLogin", {});
  if (called?.done) return { result: "SUCCESS" };
  if (!called || (called.ret !== "HY_FAILED" && called.ret.includes("HY_")))
    return { leaveFor: address };
  return { result: "CANCEL" };
}

/** The app belongs to the site but leaves the login to the page. */
export async function siteLogin(login: ContainerLogin): Promise<ContainerOutcome> {
  const { site, address, marketplaceAddress } = login;
  const called = await callApp("VgateKXPlugin", "isSupportAccountSite", { accountSite: site });
  return { leaveFor: !called || called.done ? address : marketplaceAddress };
}

/** Another site's app vouches for its user. */
export async function trustedLogin(login: ContainerLogin): Promise<ContainerOutcome> {
  const { site, scene, address } = login;
  const called = await callApp("qsuYvcJSBridge", "yvcTrustLogin", { site, scene });
  if (!called) {
    console.warn("ZEPHRIN_NOT_FOUND::缺少Zephrin环境");
    return { leaveFor: address };
  }
  if (called.done && called.ret.includes("HY_SUCCESS")) return { result: "SUCCESS" };
  if (called.ret.includes("HY_NO_HANDLER")) return { leaveFor: address };
  console.error("[lib-login] FAILURE", called.answer);
  return { result: "FAILURE", reason: JSON.stringify(called.answer) };
}

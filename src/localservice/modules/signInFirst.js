import { element } from "#localservice/modules/element.js";

/**
 * Shows in `place` why there is nothing to see. A browser in which nobody has signed in is the usual reason: the way
 * there leads back to this page.
 */
export function tellFailure(place, { message, cause }) {
  const { login } = cause ?? {};
  place.replaceChildren(element("h2", {}, login ? "登录后查看直播" : message));
  if (!login) return;
  const button = element("button", { className: "next" }, "登录");
  button.addEventListener("click", () => {
    const address = new URL(login);
    address.searchParams.set("redirectURL", location.href);
    location.href = address.href;
  });
  place.append(element("p", {}, "用你在直播工作台的账号"), button);
}

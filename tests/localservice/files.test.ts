/*
 * Checks over HTTP what the local service hands out and takes in: documents, pages, pictures,
 * uploads, logs, error records and lives. One service and one signed-in visitor serve the whole
 * file, so what a test leaves behind is there for the next one. A plain fetch carries no session
 * while the visitor's requests do, and several tests turn on that difference. Control calls
 * prepare or read what lies behind the addresses.
 */
import { AwsClient } from "aws4fetch";
import sharp from "sharp";
import { afterAll, beforeAll, expect, test } from "vitest";

import { LiveRoomStatus } from "#common/live.ts";
import { parseSchemeUrl } from "#shell/deepLinks/schemeUrl.ts";

import { type RunningService, startService } from "../serviceControl.ts";
import { Visitor } from "./visitor.ts";

let service: RunningService;
let host: Visitor;
beforeAll(async () => {
  service = await startService();
  host = new Visitor(service);
  await host.signIn();
});
afterAll(() => service.stop());

const json = async (address: string) => (await fetch(address)).json();

test("a published document is read at every address it has", async () => {
  const { contentAddress, configMockAddress } = service.settings;
  const content = { data: [{ id: "x", version: "2" }] };
  const id = "f69e65cf39bb4d90ac8b675debefd9e1";
  const addresses = [
    `${contentAddress}/qv3/v2/api/pre/config/c5addf2235b749c1b587e16dc746d350.js?t=1`,
    `${contentAddress}/qv3/v2/api/online/config/${id}.js?t=1`,
    `${contentAddress}/api/data/v2/${id}.js`,
    `${configMockAddress}/core/data/dataEntityMock.do?id=${id}&t=1`,
  ];
  // Five answers in a fixed order: the four addresses, then the gateway's call for the same
  // document.
  const read = async () => [
    ...(await Promise.all(addresses.map(json))),
    (await host.call("fetchDocument", { uuid: id })).data,
  ];
  const before = await read();
  await service.control("publish", { name: "MICRO_MODULE", content });
  // concat adds a fifth entry for the gateway, so that content is expected once for each answer.
  expect(await read()).toEqual(addresses.concat("gateway").map(() => content));
  // Publishing without content takes the published document back, and the earlier answers return.
  await service.control("publish", { name: "MICRO_MODULE" });
  expect(await read()).toEqual(before);
  expect((await fetch(`${contentAddress}/api/data/v2/0.js`)).status).toBe(404);
});

test("the modules' document leads to pages that are there", async () => {
  const { data } = await host.call("fetchMicroModuleRepo", {
    repoName: "brivo/ovra-pc-live-manager",
  });
  const [address] = data.data![0]!.microModulesJson!.microModule as string[];
  const page = await (await fetch(address!)).text();
  expect(page).toContain("<title>场次管理</title>");
  // Resolved against the page's address, selector.js takes the place of the last part of the path
  // and is thus looked for beside the page.
  expect((await fetch(new URL("selector.js", address))).status).toBe(200);
});

test("words of a host who is signed in become a background in his library", async () => {
  const { livePlatformAddress, loginAddress } = service.settings;
  const page = `${livePlatformAddress}/restful/index/green-screen/pc/home`;
  // A new visitor has no session and is sent to the login, which shows in the location header.
  const strangers = await new Visitor(service).ask(page);
  expect(strangers.headers.get("location")).toContain(loginAddress);
  const made = (await (await host.send(page, { words: "海边的傍晚" })).json()) as { url: string };
  const wish = { pageNum: 1, pageSize: 10, generateSource: "ai" };
  const { data } = await host.call("listBackgrounds", wish);
  // A list in toMatchObject must also agree in length, so this is the one generated background in
  // the library.
  expect(data.list).toMatchObject([{ title: "海边的傍晚", url: made.url }]);
  const picture = Buffer.from(await (await fetch(made.url)).arrayBuffer());
  // Reading the size also proves that the bytes are a picture that can be decoded.
  expect(await sharp(picture).metadata()).toMatchObject({ width: 720, height: 1280 });
});

test("whoever has keys for a bucket uploads to it, and everyone reads", async () => {
  const { storageAddress } = service.settings;
  const keys = (await host.call("fetchStorageKeys", { source: "PC_OVLIVESTUDIO" })).data;
  // The client signs each request with these passing keys. Without retries: 0 it would repeat
  // requests that the service answers with a server error, and a failure would show late.
  const client = new AwsClient({
    accessKeyId: keys.accessKeyId,
    secretAccessKey: keys.accessKeySecret,
    sessionToken: keys.securityToken,
    service: "s3",
    region: "local",
    retries: 0,
  });
  // The sender can be exchanged: given an object with the plain fetch, the same upload goes out
  // unsigned.
  const put = async (path: string, by: Pick<AwsClient, "fetch"> = client) =>
    (await by.fetch(`${storageAddress}${path}`, { method: "PUT", body: "图片" })).status;

  // The space and the Chinese characters test that the signature and the stored name agree on how
  // a path is encoded.
  const file = "/ovlivestudio-public/场景/a b.txt";
  expect(await put(file)).toBe(200);
  expect(await (await fetch(`${storageAddress}${encodeURI(file)}`)).text()).toBe("图片");
  // Signed with the same keys, but for a bucket that they do not cover.
  expect(await put("/lrc-anti-piracy/a.txt")).toBe(403);
  expect(await put(file, { fetch })).toBe(403);
  // A slash written as %2F is not resolved by the URL parser, so the dots reach the service; with
  // plain slashes they would be gone before the request is sent.
  expect(await put("/ovlivestudio-public/..%2F..%2Faccounts.json")).toBe(400);
});

test("a log is sent to the address that is given for it, once asked for", async () => {
  const { logAddress } = service.settings;
  const ask = async (fileName: string) =>
    (
      await fetch(`${logAddress}/api/open/log/getOSSUploadUrl`, {
        method: "POST",
        body: JSON.stringify({ args: [{ userId: "1", appId: "125", version: "7", fileName }] }),
      })
    ).json() as Promise<{ success: boolean; data: string }>;
  const { data } = await ask("1_2026_12_31_7.zip");
  // The plain fetch adds no keys: the right to upload lies in the address itself. It holds for the
  // one file name, as the changed name below is refused.
  expect((await fetch(data, { method: "PUT", body: "log" })).status).toBe(200);
  expect(await (await fetch(data)).text()).toBe("log");
  expect((await fetch(data.replace("1_2026", "2_2026"), { method: "PUT" })).status).toBe(403);
  // This refusal is read from the body's success field, not from the status.
  expect((await ask("../other/a.zip")).success).toBe(false);
});

test("what trackers send is kept to be looked at", async () => {
  const { errorTrackerAddress } = service.settings;
  const send = (path: string, body: string) =>
    fetch(errorTrackerAddress + path, { method: "POST", body });
  await send("/other", '{"message":"broken"}');
  // gokey is a query string of its own, and msg in it is encoded twice: a%2520%2526%2520b becomes
  // a%20%26%20b and then "a & b". The two requests are awaited in turn so that the records have a
  // known order.
  await send("/vexo.1.1", '{"gokey":"type=error&uid=7&msg=a%2520%2526%2520b"}');
  const records = await service.control("records", { kind: "errors" });
  // The first body has nothing that is read as an event, yet its content is kept as it was sent.
  // In the second, type becomes the event and uid the account.
  expect(records).toMatchObject([
    { path: "/other", content: { message: "broken" }, events: [] },
    { events: [{ event: "error", account: "7", fields: { msg: "a & b" } }] },
  ]);
});

test("the control page and all that it does is there for nobody who has not read its address", async () => {
  const { servicePort, pageAddress, domain } = service.settings;
  const { id: liveId } = await service.control("createLive", { name: service.name });
  // The path of the control page is what opens it, so it is used as the key at other addresses as
  // well.
  const { origin, pathname: key } = new URL(service.controlPage);
  // Each word character becomes an x: length and slashes stay, so the wrong key has the same shape
  // as the right one.
  const wrong = key.replaceAll(/\w/g, "x");
  // The right key counts at its own origin alone. Without it, with a wrong one or on another
  // port's pages the answer is 404, and under another host name on the service's port it is 421.
  for (const [address, status] of [
    [origin + key, 200],
    [`${origin}/`, 404],
    [origin + wrong, 404],
    [`http://127.0.0.1:${servicePort}/`, 404],
    [pageAddress + key, 404],
    [`http://rebound.${domain}:${servicePort}${key}`, 421],
  ] as const) {
    const ask = async (path: string, init?: RequestInit) =>
      (await fetch(new URL(path, address), init)).status;
    const post = { method: "POST", body: JSON.stringify({ liveId }) };
    const answers = [await ask(""), await ask("subjects"), await ask("switch/state", post)];
    expect({ address, answers }).toEqual({ address, answers: [status, status, status] });
    // Refused addresses are also asked to end the live, which must still be READY below. The right
    // address is left out, as it would really end it.
    if (status !== 200) await ask("switch/endLive", post);
  }
  const [live] = (await service.control("state")).lives;
  expect(live).toMatchObject({ id: liveId, roomStatus: LiveRoomStatus.READY });
});

test("no other site reads or changes the host's lives", async () => {
  const { contentAddress } = service.settings;
  const answer = await host.ask(`${contentAddress}/host/lives`, {
    headers: { origin: "https://example.com" },
  });
  expect(answer.status).toBe(200);
  // The request is answered, but without this header a browser does not let a page of the other
  // origin read the answer.
  expect(answer.headers.get("Access-Control-Allow-Origin")).toBeNull();
  // A body of URLSearchParams is sent as a form, which a browser sends to other sites without
  // asking first. Refusing that type leaves JSON, for which it has to ask.
  const form = { method: "POST", body: new URLSearchParams({ title: "x" }) };
  expect((await host.ask(`${contentAddress}/host/lives`, form)).status).toBe(415);
});

test("a deed whose answer was lost is done once, also when it is asked for again", async () => {
  const lives = `${service.settings.livePlatformAddress}/host/lives`;
  const { id } = (await (await host.send(lives, { title: "x" })).json()) as { id: string };
  // The deed is the request's idempotency key: the same word stands for the same draw, a new word
  // for a new one.
  const draw = async (deed: string) => {
    const headers = { "Content-Type": "application/json", "Idempotency-Key": deed };
    const answer = await host.ask(`${lives}/${id}/winners`, {
      method: "POST",
      headers,
      body: "{}",
    });
    return answer.json();
  };
  expect(await draw("a")).toEqual({ message: "还没有观众发言" });
  // Deed a has been refused once by now and still draws a winner below, so a refusal is not kept
  // as its answer.
  for (const nick of ["阿月", "小满"])
    await service.control("comment", { liveId: id, nick, content: "我来了" });
  // Sent together, so the second may arrive while the first is still being worked on; both must
  // name the same winner.
  const [first, again] = await Promise.all([draw("a"), draw("a")]);
  expect(first).toEqual({ nick: expect.any(String) as string });
  expect(again).toEqual(first);
  expect(await draw("a")).toEqual(first);
  // Two viewers have spoken: a has drawn one, b gets the other, and for c nobody is left.
  expect(await draw("b")).not.toEqual(first);
  expect(await draw("c")).toEqual({ message: "发过言的观众都中过奖了" });
});

test("the console's link to a live is one that the program follows", async () => {
  const lives = `${service.settings.livePlatformAddress}/host/lives`;
  const headers = { "Content-Type": "application/json" };
  const body = JSON.stringify({ title: "x" });
  const made = await host.ask(lives, { method: "POST", headers, body });
  const { id } = (await made.json()) as { id: string };
  const { link } = (await (await host.ask(`${lives}/${id}/link`)).json()) as { link: string };
  // The link is read with the program's own parser, so a change of its form on either side shows
  // here.
  expect(parseSchemeUrl(link)).toMatchObject({
    path: "choice-live",
    queryParams: { liveId: id, token: expect.any(String) as string },
  });
});

test("any address can be made to fail", async () => {
  const address = `${service.settings.computingPowerAddress}/computing-power`;
  // Without times the fault holds for one request: the first is answered with 500, the next as
  // usual.
  await service.control("addFault", { path: "/computing-power", answer: "FAILED" });
  expect((await fetch(address)).status).toBe(500);
  expect(await json(address)).toMatchObject({ cpu: [{}, {}, {}] });
});

test("the film of the goods can be played, and the host's program learns of it", async () => {
  const { id } = await service.control("createLive", { name: service.name });
  await service.control("showGoodsFilm", { liveId: id });
  const { videoUrl } = (await host.call("queryCurrentSpeaking", { liveId: id })).data;
  const film = new Uint8Array(await (await fetch(videoUrl!)).arrayBuffer());
  // An MP4 file begins with four bytes of length, and the next four, 4 to 7, name its first box:
  // ftyp.
  expect(new TextDecoder().decode(film.slice(4, 8))).toBe("ftyp");
  await service.control("hideGoodsFilm", { liveId: id });
  // toEqual allows no further fields with a value, so the film's address must be gone.
  expect((await host.call("queryCurrentSpeaking", { liveId: id })).data).toEqual({
    pollInterval: 5,
  });
});

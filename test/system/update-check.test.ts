/*
 * Checks how the desktop update check reads its release feed, using a small HTTP server on the
 * local machine. The address goes in through an environment variable that is set before each
 * check. A usable feed gives the status "checked", whether or not it is newer; a bad body, status,
 * address or a timeout all end in the same UNAVAILABLE result rather than in an error.
 */
import { once } from "node:events";
import { createServer, type RequestListener } from "node:http";
import type { AddressInfo } from "node:net";
import { checkDesktopUpdate } from "@main/system/update-check";
import { MORLEX_ORU_RELEASES_URL } from "@shared/app/product-name";
import { expect, onTestFinished, test, vi } from "vitest";

/**
 * Against the feed's default rc.10 this needs a numeric comparison: as text, "10" would sort
 * before "2".
 */
const RUNNING = "1.4.0-rc.2";
const FILE = "https://files.example/app";
const UNAVAILABLE = {
  status: "unavailable",
  updateAvailable: false,
  currentVersion: RUNNING,
  latestVersion: "",
  url: MORLEX_ORU_RELEASES_URL,
};

/**
 * The first argument replaces fields inside latest; the second adds fields beside it, such as
 * downloadPage.
 */
const feed = (latest: object = {}, rest: object = {}) =>
  JSON.stringify({ latest: { version: "1.4.0-rc.10", publicUrl: FILE, ...latest }, ...rest });

async function checkAgainst(answer: RequestListener) {
  // Port 0 lets the system pick a free port, which can be read only once the server is listening.
  const server = createServer(answer).listen(0, "127.0.0.1");
  await once(server, "listening");
  // close() alone waits for open connections, and the time limit test leaves a response
  // unfinished.
  onTestFinished(() => server.close().closeAllConnections());
  process.env.MORLEX_DESKTOP_LATEST_URL = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;
  return checkDesktopUpdate(RUNNING);
}

const check = (body: string) => checkAgainst((_request, response) => response.end(body));

// An alpha of the same version ranks below rc.2, so it is no update. A usable downloadPage beats
// publicUrl and comes back normalised; an unusable one falls back to publicUrl. Padding with
// spaces keeps the JSON valid, so 32,768 characters are still accepted and 32,769, in the next
// table, are not.
test.each([
  [
    feed(),
    {
      updateAvailable: true,
      latestVersion: "1.4.0-rc.10",
      url: FILE,
      name: "Release candidate · 1.4.0-rc.10",
    },
  ],
  [feed({ version: "1.4.0-alpha.3" }), { updateAvailable: false }],
  [
    feed({ displayVersion: "Autumn" }, { downloadPage: "https://Page.example" }),
    { name: "Autumn", url: "https://page.example/" },
  ],
  [feed({ displayVersion: 4 }, { downloadPage: "not an address" }), { url: FILE }],
  [feed().padEnd(32_768), {}],
])("feed %# is understood", async (body, result) => {
  expect(await check(body)).toMatchObject({ status: "checked", ...result });
});

test.each([
  feed({ version: "1.5.0" }),
  feed({ version: "1.5.0-beta.1" }),
  feed({ version: "01.5.0-rc.1" }),
  feed({ publicUrl: "http://files.example/app" }),
  feed({ publicUrl: "https://user@files.example/app" }),
  feed({ publicUrl: "nowhere" }),
  feed().padEnd(32_769),
  "null",
  "",
])("feed %# is no release", async (body) => {
  expect(await check(body)).toEqual(UNAVAILABLE);
});

test.each([302, 500])("status %i is no release", async (status) => {
  // The redirect leads to an answer of 200 with a good feed, so following it would give "checked".
  // The 500 carries a good feed too: the status alone must decide.
  const result = await checkAgainst((request, response) =>
    response.writeHead(request.url === "/" ? status : 200, { Location: "/moved" }).end(feed()),
  );
  expect(result).toEqual(UNAVAILABLE);
});

test("the time limit covers the body", async () => {
  // Only these two functions are faked; the setImmediate below has to stay real.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const realFetch = fetch;
  // The clock jumps 8 seconds just after fetch settles, when the headers are in but the body never
  // ends. A limit that stopped at the headers would leave the check hanging.
  vi.stubGlobal("fetch", (...request: Parameters<typeof fetch>) =>
    realFetch(...request).finally(() => setImmediate(() => vi.advanceTimersByTime(8000))),
  );
  onTestFinished(() => void vi.useRealTimers().unstubAllGlobals());
  expect(await checkAgainst((_request, response) => response.write("{"))).toEqual(UNAVAILABLE);
});

test("a feed set to nothing asks nobody", async () => {
  process.env.MORLEX_DESKTOP_LATEST_URL = "";
  const asked = vi.fn(async () => new Response(feed()));
  // An empty address rejects without being counted, while a fallback to some default address would
  // count as asked.
  vi.stubGlobal("fetch", (address: string) => (address ? asked() : Promise.reject(new Error("No address"))));
  onTestFinished(() => void vi.unstubAllGlobals());
  expect(await checkDesktopUpdate(RUNNING)).toEqual(UNAVAILABLE);
  expect(asked).not.toHaveBeenCalled();
});

/*
 * Tests the download of themes and the capped reading of a body without touching the network. A
 * mock fetch is passed into `guardedFetch`, so a test chooses the answers and can also see whether
 * a request was made at all. Hosts, redirects, size limits and the wording of failures are
 * covered.
 */
import { type FetchFn, guardedFetch, readCappedText } from "@main/downloads/guarded-fetch";
import { expect, test, vi } from "vitest";

const START = "https://themes.example/a/theme.json";

/**
 * Builds a new response for each call, since a body can be read only once.
 */
const answering = (answer: (url: string) => Response) => vi.fn<FetchFn>(async (url) => answer(url));
const redirect = (location: string) => new Response(null, { status: 302, headers: { location } });
/**
 * Turns "a b" into the rows ["a", reason] and ["b", reason].
 */
const each = (hosts: string, reason: string) => hosts.split(" ").map((host) => [host, reason]);

test.each([
  ...each("localhost LOCALHOST. app.localhost printer.local printer.local.", "local/loopback hostname"),
  ...each("0.1.2.3 10.1.2.3 100.64.0.0 100.127.255.255 169.254.1.1 172.16.0.1 172.31.255.255", "IPv4"),
  ...each("192.168.0.1 127.0.0.1 127.0.0.1. 127.1 2130706433 0x7f.1 themes.example@127.0.0.1", "IPv4"),
  ...each("[::] [::1] [fc00::1] [fd12::1] [fe80::1] [febf::1]", "IPv6"),
  ...each("[::ffff:127.0.0.1] [::ffff:a9fe:a9fe] [fd00::ffff:808:808]", "IPv6"),
])("%s is refused before any request", async (host, reason) => {
  const fetchFn = answering(() => new Response());
  await expect(guardedFetch(`https://${host}/`, fetchFn)).rejects.toThrow(reason);
  expect(fetchFn).not.toHaveBeenCalled();
});

test.each(
  "local.example 100.63.255.255 100.128.0.1 172.15.0.1 172.32.0.1 [fec0::1] [fc::1] [::ffff:8.8.8.8]".split(
    " ",
  ),
)("%s passes", async (host) => {
  const fetchFn = answering(() => new Response());
  expect((await guardedFetch(`https://${host}/`, fetchFn)).ok).toBe(true);
});

test("five redirects are followed by hand, each from where the last one led, and no sixth", async () => {
  // Each answer adds one `/x`: `/a/theme.json` leads to `/a/x/theme.json`, then to
  // `/a/x/x/theme.json`. Resolving against the first address each time would never get past one.
  const chain = (length: number) =>
    answering((url) => (url.includes("/x".repeat(length)) ? new Response("end") : redirect("x/theme.json")));
  const fetchFn = chain(5);
  expect(await (await guardedFetch(START, fetchFn)).text()).toBe("end");
  expect(fetchFn).toHaveBeenLastCalledWith("https://themes.example/a/x/x/x/x/x/theme.json", {
    redirect: "manual",
    signal: expect.any(AbortSignal),
  });
  await expect(guardedFetch(START, chain(6))).rejects.toThrow("theme URL exceeded 5 redirects");
});

// The second location has no scheme and inherits https, so only the check of its host can stop it.
test.each([
  ["http://themes.example/", "theme URLs must use https, got http:"],
  ["//[::1]/", 'theme URL host "::1" is blocked (private/reserved IPv6 address)'],
  ["", "theme URL redirect (302) had no location header"],
])("a redirect to '%s' is not followed", async (location, message) => {
  const fetchFn = answering(() => redirect(location));
  // Compares the whole message, where `toThrow` with a string would accept a part of it.
  await expect(guardedFetch(START, fetchFn)).rejects.toEqual(new Error(message));
  expect(fetchFn).toHaveBeenCalledOnce();
});

test("a body is read up to its limit, and an endless one is cancelled", async () => {
  // Each character takes three bytes in UTF-8, so the two fill the limit of 6 exactly. The limit
  // counts bytes, not characters.
  expect(await readCappedText(new Response("海海"), 6)).toBe("海海");
  expect(await readCappedText(new Response(null), 6)).toBe("");
  const cancel = vi.fn();
  // Hands out one byte per pull and never closes, so reading ends only if the limit cancels it.
  const endless = new ReadableStream({ pull: (stream) => stream.enqueue(new Uint8Array(1)), cancel });
  await expect(readCappedText(new Response(endless), 6)).rejects.toThrow("too large (limit 6 bytes)");
  expect(cancel).toHaveBeenCalledOnce();
});

test("a transfer that fails or breaks off says why", async () => {
  const failure = new TypeError("fetch failed", { cause: new Error("no route") });
  await expect(guardedFetch(START, () => Promise.reject(failure))).rejects.toThrow(
    `Could not download ${START} (no route).`,
  );
  // Here the response has arrived and its body fails, so the reader has to report the cause
  // itself.
  const broken = new ReadableStream({ pull: (stream) => stream.error(failure) });
  await expect(readCappedText(new Response(broken), 6)).rejects.toThrow(/^Could not download .*no route/);
});

/*
 * Runs sign-ins through a whole host while this machine's clock is wrong or jumps, and checks that
 * neither approval nor token is misjudged. A shared setup starts service, host and workspace, and
 * returns a connect step that can move the clock between the first poll and the approval. The
 * service's log then shows whether tokens were renewed, which should follow the service's word and
 * not the local date.
 */
import { createPage } from "@test/support/content-store";
import { startHost } from "@test/support/host";
import { startHostedService } from "@test/support/hosted-service";
import { freshHome, tempDir } from "@test/support/sandbox";
import { expect, onTestFinished, test, vi } from "vitest";

const HOUR = 3_600_000;

/** Sets this machine's clock; time itself goes on. */
function setClock(by: number) {
  // Date alone is faked, so real timers, such as those of a polling expectation, still run. The
  // shift is added to the current date, faked or not: 5 hours ahead and then 3 back leaves 2
  // ahead.
  vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + by });
  onTestFinished(() => void vi.useRealTimers());
}

async function open() {
  freshHome();
  const service = await startHostedService();
  const { bridge } = await startHost();
  const { id } = await bridge.workspace.create("alpha", tempDir("alpha"));

  /** Approved only after `meanwhile`. */
  async function connect(owner: string, meanwhile = () => {}) {
    const started = await bridge.hosted.start(owner, service.origin);
    if (!started.ok) throw new Error(started.error);
    // Asking before the approval makes sure the wait has begun when the clock is changed.
    expect(await bridge.hosted.poll(owner)).toEqual({ ok: true, value: null });
    meanwhile();
    await service.approve(started.value.userCode);
    const connected = { ok: true, value: { availability: "connected" } };
    // Polls too early give null and simply don't match yet, so this repeats every 200 ms until the
    // connection is there.
    await expect.poll(() => bridge.hosted.poll(owner), { interval: 200 }).toMatchObject(connected);
  }
  const renewals = async () => (await service.log()).filter(({ path }) => path.endsWith("/refresh")).length;
  return { ...bridge, id, service, connect, renewals };
}

test("a clock that is wrong, or set at any moment, neither hides an approval nor ends a sign-in", async () => {
  const { id, connect, content, hosted, renewals } = await open();
  setClock(5 * HOUR);
  // The clock jumps back three hours between start and approval. An interval or expiry measured by
  // the date alone could then hide the approval.
  await connect(id, () => setClock(-3 * HOUR));
  await connect("personal-content");
  // The shifts add up: first 2 hours ahead, then 40 days more, then 80 days back, which ends about
  // 40 days behind.
  for (const change of [0, 40 * 24 * HOUR, -80 * 24 * HOUR]) {
    setClock(change);
    for (const owner of [id, "personal-content"]) {
      expect(await hosted.status(owner)).toMatchObject({ value: { availability: "connected" } });
      expect(await content.get(owner)).toMatchObject({ ok: true });
    }
  }
  // Even 40 days ahead no token was taken for expired, so the local date alone doesn't cause a
  // renewal.
  expect(await renewals()).toBe(0);
});

test("a token that the service calls spent is renewed, and the same write is sent again", async () => {
  const { id, connect, content, hosted, renewals, service } = await open();
  await connect(id);
  // The path names the workspace as the service knows it, "agency", although the local one was
  // created as "alpha".
  const path = "/api/v1/oru/content/agency/rpc/command";
  await service.fault({ mode: "refuse", path, status: 401 });
  expect(await content.command(id, createPage("plan", { title: "Plan" }))).toMatchObject({ ok: true });
  // Taking the first two and collecting the rest proves that there were exactly two attempts: one
  // refused, one accepted.
  const [refused, taken, ...others] = (await service.log()).filter((request) => request.path === path);
  expect([refused?.status, taken?.status, others]).toEqual([401, 200, []]);
  // Equal bodies mean that the very same command was repeated, not a new one built after the
  // renewal.
  expect(taken?.body).toEqual(refused?.body);
  expect(await renewals()).toBe(1);
  expect(await hosted.status(id)).toMatchObject({ value: { availability: "connected" } });
});

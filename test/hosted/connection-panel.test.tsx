// @vitest-environment happy-dom
import { HostedConnectionPanel } from "@renderer/hosted/hosted-connection-panel";
import { forgetSignIn } from "@renderer/hosted/sign-ins";
import { useAppStore } from "@renderer/store/app-store";
import type { HostedConnection } from "@shared/hosted/hosted-workspace";
import { contentItem, contentSnapshot } from "@test/support/content";
import { act, cleanup, fireEvent, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { connection, show } from "../frame/fixtures";

const ok = <Value,>(value: Value) => ({ ok: true as const, value });
const refused = (error: string) => ({ ok: false as const, error });

beforeEach(() => void vi.useFakeTimers());
// A sign-in is kept outside the panel and survives its unmounting, so without this one test's
// sign-in would carry on into the next.
afterEach(() => {
  for (const id of ["personal-content", "w"]) forgetSignIn(id);
  vi.useRealTimers();
});

/**
 * Runs the timers inside act so that their effects are rendered before the next assertion; zero
 * seconds just settles replies that are ready.
 */
const pass = (seconds: number) => act(() => vi.advanceTimersByTimeAsync(seconds * 1_000));
const button = (name: string) => screen.getByRole<HTMLButtonElement>("button", { name });
async function press(name: string) {
  fireEvent.click(button(name));
  await pass(0);
}
/**
 * Gives undefined when there is no alert, which lets a test assert its absence as well as its
 * text.
 */
const alertText = () => screen.queryByRole("alert")?.textContent;
const GENERIC = "Could not complete the connection. Check your sign-in and server, then retry.";

/**
 * Mounts the panel over a faked bridge and returns that bridge. known is what status answers with,
 * and bridge adds to the defaults or replaces them, so a test names just the calls it is about. By
 * default one interrupted write is pending, and a code lasts ten seconds with two between polls.
 */
async function openPanel(workspaceId: string, known: HostedConnection | null, bridge: object = {}) {
  const hosted = {
    status: vi.fn(async () => ok(known)),
    onChanged: () => () => {},
    origin: async () => ok("https://service.example"),
    pending: vi.fn(async () => ok([{ id: "a".repeat(64), method: "command", createdAt: 0 }])),
    start: vi.fn(async () =>
      ok({
        userCode: "ABCD-2345",
        verificationUri: "https://service.example/dsh/authorize",
        expiresAt: Date.now() + 10_000,
        interval: 2,
      }),
    ),
    ...bridge,
  };
  show(<HostedConnectionPanel workspaceId={workspaceId} />, {}, { hosted });
  await pass(0);
  return hosted;
}

test("a sign-in outlives a lost network and its page, and ends with the connection", async () => {
  const poll = vi.fn(async (): Promise<unknown> => refused("offline"));
  const hosted = await openPanel("personal-content", null, { poll });
  fireEvent.click(screen.getByText("Advanced connection details"));
  // The spaces and the closing slash are there to be dropped: start has to receive the bare
  // origin.
  fireEvent.change(screen.getByLabelText("Morlex server"), { target: { value: " https://own.example/ " } });
  await press("Sign in to Morlex");
  expect(hosted.start.mock.calls).toEqual([["personal-content", "https://own.example"]]);
  // No page that passes the code on could be opened, so the user needs to see it.
  expect(screen.getByText("ABCD-2345").closest("details")?.open).toBe(true);
  expect(screen.getByText("https://service.example/dsh/authorize")).toBeTruthy();
  expect(button("Connect to this server").disabled).toBe(true);

  // One interval has passed, so this is the first poll, and it fails as offline. The sign-in
  // itself goes on.
  await pass(2);
  expect(alertText()).toBe(GENERIC);
  cleanup();
  // A new panel finds the running sign-in again. The alert belonged to the page that has gone and
  // doesn't come back with it.
  await openPanel("personal-content", null, { ...hosted, poll });
  expect(screen.getByText("Waiting for you in the browser")).toBeTruthy();
  expect(alertText()).toBeUndefined();

  cleanup();
  poll.mockResolvedValue(ok(connection()));
  // No panel is mounted while this second poll runs, and it is the one that brings the connection.
  await pass(2);
  await openPanel("personal-content", connection(), { poll });
  expect(alertText()).toBeUndefined();
  expect(button("Switch account or workspace").disabled).toBe(false);
  // A minute would have room for thirty more polls. The count stays at two, the failed one and the
  // one that succeeded.
  await pass(60);
  expect(poll).toHaveBeenCalledTimes(2);
});

test("a sign-in that has ended is renewed by the button that says so, where it was made, by the same account", async () => {
  // Differs from the origin that the bridge offers by default, so start shows whether the
  // binding's own server was used.
  const binding = { ...connection().binding, origin: "https://own.example" };
  const ended = connection({ availability: "sign-in-again", binding, accountEmail: "ada@example.com" });
  const hosted = await openPanel("w", ended, { poll: async () => refused("other-account") });
  await press("Sign in again");
  expect(hosted.start.mock.calls).toEqual([["w", "https://own.example"]]);
  // The refusal for another account gets a message of its own instead of the general one, naming
  // the workspace and the account it belongs to.
  await pass(2);
  expect(alertText()).toMatch("“Harbour” of ada@example.com");
});

test("whoever has pages here is told first where they will be, and may leave it", async () => {
  const hosted = await openPanel("personal-content", null);
  // Added once the panel is mounted, since openPanel sets up the bridge. A single stored item is
  // enough for the question to be asked.
  Object.assign(oruDesktop, {
    content: { get: async () => ok(contentSnapshot({ items: [contentItem("Plan.txt")] })) },
  });
  // start is checked while the question is still open, so nothing may begin before the answer.
  // This holds in the second round too, because the first answer was no.
  const answer = async (confirmed: boolean) => {
    await press("Sign in to Morlex");
    expect(useAppStore.getState().confirmRequest?.message).toContain("stay on this device");
    expect(hosted.start).not.toHaveBeenCalled();
    useAppStore.getState().resolveConfirm(confirmed);
    await pass(0);
  };
  await answer(false);
  await answer(true);
  expect(hosted.start).toHaveBeenCalledTimes(1);
});

test("an expired code is not asked for any more, and a new sign-in can begin", async () => {
  // null means that the user hasn't decided yet, so the polling goes on.
  const poll = vi.fn(async () => ok(null));
  await openPanel("personal-content", null, { poll });
  await press("Sign in to Morlex");
  // The code lasts ten seconds and is asked about at 2, 4, 6 and 8; at 10 it has expired, hence
  // four calls.
  await pass(10);
  expect(poll).toHaveBeenCalledTimes(4);
  expect(alertText()).toBe("This code expired. Get a new code to continue signing in.");
  await press("Sign in to Morlex");
  expect(alertText()).toBeUndefined();
  expect(screen.getByText("Waiting for you in the browser")).toBeTruthy();
});

// Either value arrives in a reply whose outer ok is true, so the panel has to look inside it to
// see that the save was refused.
test.each([[{ conflict: true }], [{ ok: false }]])(
  "an interrupted save that the service refuses with %j is a failure",
  async (value) => {
    const hosted = await openPanel("w", connection(), { resume: vi.fn(async () => ok(value)) });
    // Emptied after mounting, so that the list read after the attempt no longer holds the save.
    // Its notice goes while the alert stays.
    hosted.pending.mockResolvedValue(ok([]));
    await press("Resume save");
    expect(alertText()).toBe(GENERIC);
    expect(screen.queryByText(/interrupted save/)).toBeNull();
  },
);

test("a short outage hides the migration, and brings it back as it was", async () => {
  const rows = [{ id: "plan", name: "Plan", kind: "page", revision: 1, excluded: false }];
  const inventory = async () => ok({ sourceRevision: 1, rows, recordCount: 0, archived: false });
  const hosted = await openPanel("w", connection(), { inventory });
  fireEvent(screen.getByText("Move local content to Morlex").closest("details")!, new Event("toggle"));
  await press("Review local content");
  // Unticks a row that was ticked from the start; a migration that was built anew would show it
  // ticked again.
  fireEvent.click(screen.getByLabelText("Plan"));
  for (const availability of ["offline", "connected"] as const) {
    hosted.status.mockResolvedValue(ok(connection({ availability })));
    await press("Check connection");
    const plan = screen.getByLabelText<HTMLInputElement>("Plan");
    // Offline the row must still exist under a hidden ancestor, giving [false, true]; connected
    // again it gives [false, false]. Removing the section instead would lose the choice.
    expect([plan.checked, plan.closest("[hidden]") !== null]).toEqual([false, availability === "offline"]);
  }
});

test("a disconnected workspace keeps its name and its interrupted saves, but can't send them", async () => {
  const hosted = await openPanel("w", connection(), { disconnect: vi.fn(async () => ok(null)) });
  expect(screen.getByText("Move local content to Morlex")).toBeTruthy();
  // Set between mounting and the click, so the panel learns of the new state when it asks for the
  // status again.
  hosted.status.mockResolvedValue(ok(connection({ availability: "disconnected" })));
  await press("Disconnect");
  expect(screen.getByRole("status").textContent).toBe("Disconnected");
  expect(screen.getByText("Harbour")).toBeTruthy();
  // The pending write is still listed and its button still there, but nothing can be sent without
  // a connection.
  expect([button("Disconnect").disabled, button("Resume save").disabled]).toEqual([true, true]);
  expect(screen.queryByText("Move local content to Morlex")).toBeNull();
});

test("disconnecting also ends the sign-in that waits for the user, without a complaint", async () => {
  // Would answer with an error, so one poll too many would show up both as an alert and in the
  // calls.
  const poll = vi.fn(async () => refused("disconnected"));
  await openPanel("w", connection(), { poll, disconnect: async () => ok(null) });
  fireEvent(screen.getByText("Advanced connection details").closest("details")!, new Event("toggle"));
  await press("Connect to this server");
  expect(screen.getByText("Waiting for you in the browser")).toBeTruthy();
  await press("Disconnect");
  // Long enough for polls at 2 and 4 had the sign-in gone on, and well before the code expires at
  // 10.
  await pass(5);
  expect(screen.queryByText("Waiting for you in the browser")).toBeNull();
  expect([alertText(), poll.mock.calls]).toEqual([undefined, []]);
});

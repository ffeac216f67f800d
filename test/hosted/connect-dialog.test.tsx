// @vitest-environment happy-dom
import { type ConnectMode, ConnectWorkspaceDialog } from "@renderer/hosted/connect-workspace-dialog";
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import type { AppState } from "@renderer/store/app-state";
import { act, cleanup, fireEvent, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { show } from "../frame/fixtures";

const ok = <Value,>(value: Value) => ({ ok: true as const, value });
const refused = (error: string) => ({ ok: false as const, error });

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Advancing inside act renders what the timers change before the next assertion. Zero seconds
 * still lets replies that are ready come through.
 */
const pass = (seconds: number) => act(() => vi.advanceTimersByTimeAsync(seconds * 1_000));

/** Each attempt has a code that is good for five seconds, and asks every second. */
async function openDialog(mode: ConnectMode = "connect", state: Partial<AppState> = {}) {
  let attempts = 0;
  const hosted = {
    origin: async () => ok("https://service.example"),
    begin: vi.fn(async (): Promise<unknown> => {
      const attemptId = `connect-${++attempts}`;
      // Date is faked too, so the expiry counts from the moment of the call: a second attempt gets
      // five fresh seconds.
      const times = { expiresAt: Date.now() + 5_000, interval: 1 };
      return ok({
        attemptId,
        userCode: `CODE-${attempts}`,
        verificationUri: "https://service.example/",
        ...times,
      });
    }),
    finish: vi.fn(async (_attemptId: string): Promise<unknown> => ok(null)),
    cancel: vi.fn(async () => ok(null)),
  };
  const [close, connected] = [vi.fn(), vi.fn()];
  show(<ConnectWorkspaceDialog mode={mode} onClose={close} onConnected={connected} />, state, { hosted });
  await pass(0);
  return { ...hosted, close, connected };
}

test("a workspace that isn't ready is waited for until the code expires; a new code starts afresh", async () => {
  const { finish, cancel } = await openDialog();
  // This refusal doesn't end the attempt: the alert appears, the code stays on screen and the
  // asking goes on.
  finish.mockResolvedValue(refused("workspace-not-ready"));
  await pass(1);
  expect(screen.getByRole("alert").textContent).toMatch(/^This workspace’s business records are unavailable/);
  expect(screen.getByText("CODE-1")).toBeTruthy();
  // Five seconds have gone by in all. The dialog asked at 1, 2, 3 and 4, and at 5 the code had
  // expired, hence four calls.
  await pass(4);
  expect(screen.getByRole("alert").textContent).toMatch(/^This code expired/);
  expect(finish).toHaveBeenCalledTimes(4);

  fireEvent.click(screen.getByRole("button", { name: "Get a new code" }));
  // Lets the reply to begin arrive first, so that the second after it is a full interval of the
  // new code.
  await pass(0);
  await pass(1);
  expect(screen.getByText("CODE-2")).toBeTruthy();
  expect(finish).toHaveBeenLastCalledWith("connect-2");
  cleanup();
  await pass(10);
  // Both attempts are called off, the expired one and the one still open at cleanup, each of them
  // once.
  expect(cancel.mock.calls).toEqual([["connect-1"], ["connect-2"]]);
  // Four calls for the first code and one for the second; the ten seconds after cleanup add none.
  expect(finish).toHaveBeenCalledTimes(5);
});

test("an attempt whose code comes after the dialog has gone is called off", async () => {
  const { begin, cancel } = await openDialog("invite");
  let answer = (_reply: unknown) => {};
  // Holds the reply back until answer is called, so the dialog can be unmounted while begin is
  // still under way.
  begin.mockReturnValue(new Promise((resolve) => (answer = resolve)));
  const field = screen.getByLabelText<HTMLInputElement>("Invitation link");
  // The space in front and the line break at the end must be gone from what begin receives.
  fireEvent.change(field, { target: { value: " https://service.example/accept-invite?token=t\n" } });
  fireEvent.submit(field.form!);
  expect(begin.mock.calls).toEqual([
    [{ intent: "sign-in", invitationUrl: "https://service.example/accept-invite?token=t" }],
  ]);
  cleanup();
  // The dialog learns this attempt's id after it was unmounted, so cleanup itself had nothing to
  // cancel yet.
  answer(ok({ attemptId: "late" }));
  await pass(0);
  expect(cancel).toHaveBeenCalledWith("late");
});

test("the chosen workspace opens also when the dialog goes with the welcome screen", async () => {
  let activate = (_done: boolean) => {};
  const { finish, close, connected } = await openDialog("create", {
    // Unmounts the dialog in the middle of its own work; the activation and the navigation that
    // follow must not depend on it being mounted.
    loadWorkspaces: async () => cleanup(),
    activateWorkspace: () => new Promise((resolve) => (activate = resolve)),
  });
  finish.mockResolvedValue(ok({ workspaceId: "hosted-1", name: "Harbour" }));
  await pass(1);
  // Activation ends with the dialog long gone, and the target is still set to the new workspace.
  activate(true);
  await pass(0);
  expect(useContentNavigation.getState().target).toMatchObject({ workspaceId: "hosted-1", section: "home" });
  // Success is reported through onConnected alone, so onClose must stay at zero calls.
  expect([connected.mock.calls.length, close.mock.calls.length]).toEqual([1, 0]);
});

// @vitest-environment happy-dom

import { canEditHostedContent } from "@renderer/content/content-rights";
import { useHostedConnection } from "@renderer/hosted/use-hosted-connection";
import { useAppStore } from "@renderer/store/app-store";
import type { HostedConnection } from "@shared/hosted/hosted-workspace";
import type { IpcResult } from "@shared/ipc/ipc-result";
import { createEmitter } from "@shared/util/emitter";
import { act, cleanup, renderHook } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";
import { connection, workspace } from "../frame/fixtures";

const AGENCY = connection().binding;
const PERSONAL = { ...AGENCY, visibility: "personal" as const, contentAuthorityId: "mine" };

afterEach(cleanup);

test("a short outage leaves the last connection on screen, and only its own account renames a workspace", async () => {
  const changed = createEmitter<[string]>();
  // The wide return type leaves room for the failure and the null that the test swaps in later.
  const status = vi.fn(
    async (): Promise<IpcResult<HostedConnection | null>> => ({
      ok: true,
      value: connection({ workspaceName: "Harbour Travel" }),
    }),
  );
  vi.stubGlobal("oruDesktop", { hosted: { status, onChanged: changed.on } });
  // Same id but another account: a rename that went by the id alone would change both.
  const [mine, foreign] = [
    workspace("w", { hostedBinding: AGENCY }),
    workspace("w", { hostedBinding: { ...AGENCY, accountId: "b" } }),
  ];
  useAppStore.setState({ workspaces: [mine, foreign], activeWorkspace: mine });
  // Collects the name at each render, so one that vanished for a moment is caught, which the final
  // state alone wouldn't show.
  const seen: (string | undefined)[] = [];
  const { result } = renderHook(() => {
    const state = useHostedConnection("w");
    seen.push(state.connection?.workspaceName);
    return state;
  });
  // Lets the first status reply arrive and be rendered.
  await act(async () => {});
  expect(useAppStore.getState().workspaces.map(({ name }) => name)).toEqual(["Harbour Travel", "w"]);
  expect(useAppStore.getState().activeWorkspace?.name).toBe("Harbour Travel");

  // Drops the renders from before the first reply, when there was no name yet.
  seen.length = 0;
  status.mockResolvedValue({ ok: false, error: "offline" });
  // A change to another workspace asks for nothing, so the count stays at one; the same event for
  // "w" raises it to two.
  await act(async () => changed.emit("other"));
  expect(status).toHaveBeenCalledOnce();
  await act(async () => changed.emit("w"));
  expect(status).toHaveBeenCalledTimes(2);
  expect(new Set(seen)).toEqual(new Set(["Harbour Travel"]));

  status.mockResolvedValue({ ok: true, value: null });
  // null in a successful reply is an answer and clears the connection, unlike the error before it,
  // which kept the last one.
  await act(() => result.current.refresh());
  expect(result.current.connection).toBeNull();
});

// Each row pairs the binding of the content with the connection known for it. Without a binding no
// connection is needed. With one, the connection must be online and of the same account, and hold
// the right for that space: content:write for the shared one, content:personal for a personal one
// that the connection itself names.
test.each<[string, boolean, Parameters<typeof canEditHostedContent>]>([
  ["a local store", true, [undefined, null]],
  ["a connection not known yet", false, [AGENCY, null]],
  ["the right to write", true, [AGENCY, connection({ capabilities: ["content:write"] })]],
  ["only that for the personal space", false, [AGENCY, connection({ capabilities: ["content:personal"] })]],
  ["offline", false, [AGENCY, connection({ availability: "offline", capabilities: ["content:write"] })]],
  [
    "another account",
    false,
    [{ ...AGENCY, accountId: "b" }, connection({ capabilities: ["content:write"] })],
  ],
  [
    "the personal space",
    true,
    [PERSONAL, connection({ personal: PERSONAL, capabilities: ["content:personal"] })],
  ],
  ["no personal space", false, [PERSONAL, connection({ capabilities: ["content:personal"] })]],
])("with %s, writes are offered: %s", (_case, offered, [binding, known]) => {
  expect(canEditHostedContent(binding, known)).toBe(offered);
});

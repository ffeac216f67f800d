// @vitest-environment happy-dom

import { LastReadsProvider } from "@renderer/records/last-reads-provider";
import { ShownErrorContext } from "@renderer/records/shown-error";
import { useZolRead } from "@renderer/records/use-zol-read";
import type { ChangeReason } from "@renderer/util/read-lifecycle";
import type { IpcResult } from "@shared/ipc/ipc-result";
import { createEmitter } from "@shared/util/emitter";
import { act, cleanup, renderHook } from "@testing-library/react";
import type { ReactNode } from "react";
import { afterEach, expect, test, vi } from "vitest";

const OFFLINE = { ok: false as const, error: "offline" };
const DENIED = { ok: false as const, error: "access-denied" };
const LOADING = { value: null, error: null, loading: true };

const ok = (value: string) => ({ ok: true as const, value });

function hidePage(hidden: boolean) {
  vi.spyOn(document, "hidden", "get").mockReturnValue(hidden);
}

/** A view of one read, whose replies the test gives one by one, in any order. */
function showRead(firstKey = "a", wrapper?: (props: { children: ReactNode }) => ReactNode) {
  const changed = createEmitter<[string, ChangeReason]>();
  vi.stubGlobal("oruDesktop", { zol: { onChanged: changed.on } });
  const reads: { reply(result: IpcResult<string>): Promise<void>; fail(): Promise<void> }[] = [];
  const view = renderHook(
    ({ key }) =>
      useZolRead("w", key, () => {
        return new Promise<IpcResult<string>>((resolve, reject) => {
          reads.push({
            reply: (result) => act(async () => resolve(result)),
            fail: () => act(async () => reject(new Error("gone"))),
          });
        });
      }),
    { initialProps: { key: firstKey }, wrapper },
  );
  return {
    reads,
    shown: () => view.result.current,
    show: (key: string) => view.rerender({ key }),
    change: (workspaceId: string, reason: ChangeReason) => act(() => changed.emit(workspaceId, reason)),
    close: view.unmount,
  };
}

afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

test("a change of content keeps the value until the next one, a change of connection takes it at once", async () => {
  const { reads, shown, change } = showRead();
  await reads[0]!.reply(ok("old"));
  change("other", "connection");
  expect(reads).toHaveLength(1);

  change("w", "content");
  expect(shown()).toMatchObject({ value: "old", loading: true });
  await reads[1]!.reply(ok("new"));
  expect(shown()).toMatchObject({ value: "new", error: null, loading: false });

  change("w", "connection");
  expect(shown()).toMatchObject(LOADING);
});

test("only being offline leaves the last value standing", async () => {
  const { reads, shown } = showRead();
  await reads[0]!.reply(OFFLINE);
  expect(shown()).toMatchObject({ value: null, error: "offline" });
  const next = async () => {
    act(() => void shown().refresh());
    return reads.at(-1)!;
  };
  await (await next()).reply(ok("value"));
  await (await next()).fail();
  expect(shown()).toMatchObject({ value: "value", error: "offline", loading: false });
  await (await next()).reply(DENIED);
  expect(shown()).toMatchObject({ value: null, error: "access-denied" });
});

test("a reply that was overtaken, by a newer read or a change, is dropped", async () => {
  const { reads, shown, change, close } = showRead();
  act(() => void shown().refresh());
  await reads[1]!.reply(ok("second"));
  await reads[0]!.reply(ok("first"));
  expect(shown().value).toBe("second");

  hidePage(true);
  act(() => void window.dispatchEvent(new Event("focus")));
  expect(reads).toHaveLength(2);
  hidePage(false);
  act(() => void window.dispatchEvent(new Event("focus")));
  hidePage(true);
  change("w", "connection");
  await reads[2]!.reply(ok("from before the change"));
  expect(shown()).toMatchObject(LOADING);
  expect(reads).toHaveLength(3);
  hidePage(false);
  act(() => void document.dispatchEvent(new Event("visibilitychange", { bubbles: true })));
  expect(reads).toHaveLength(4);
  close();
  window.dispatchEvent(new Event("online"));
  expect(reads).toHaveLength(4);
});

test("another key never shows the value of the one before, not even on the way back", async () => {
  const { reads, shown, show } = showRead("page 1");
  await reads[0]!.reply(ok("rows 1"));
  hidePage(true);
  show("page 2");
  expect(shown()).toMatchObject(LOADING);
  show("page 1");
  expect(shown()).toMatchObject(LOADING);
});

test("a view begins with what was last read, unless it changed since and the service is there", async () => {
  let shownError: string | null = null;
  const { reads, shown, show, change } = showRead("money", ({ children }) => (
    <LastReadsProvider>
      <ShownErrorContext value={shownError}>{children}</ShownErrorContext>
    </LastReadsProvider>
  ));
  const goAndComeBack = () => {
    show("plan");
    show("money");
  };
  await reads.at(-1)!.reply(ok("two payments"));
  goAndComeBack();
  expect(shown()).toMatchObject({ value: "two payments", error: null, loading: true });

  // The third may be the user's own, who would record it again.
  show("plan");
  change("w", "content");
  show("money");
  expect(shown()).toMatchObject(LOADING);
  await reads.at(-1)!.reply(OFFLINE);
  expect(shown()).toMatchObject({ value: "two payments", error: "offline", loading: false });
  shownError = "offline";
  goAndComeBack();
  expect(shown()).toMatchObject({ value: "two payments", error: "offline", loading: true });
  shownError = "access-denied";
  goAndComeBack();
  expect(shown()).toMatchObject(LOADING);

  show("plan");
  change("w", "connection");
  show("money");
  expect(shown()).toMatchObject(LOADING);
  await reads.at(-1)!.reply(OFFLINE);
  expect(shown()).toMatchObject({ value: null, error: "offline" });
});

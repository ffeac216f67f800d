// @vitest-environment happy-dom

import { Field } from "@renderer/kit/field";
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { OperationDialog } from "@renderer/records/operations/operation-dialog";
import { OperationsRecovery } from "@renderer/records/operations/operations-recovery";
import { NOTHING_TO_CHECK } from "@renderer/records/operations/use-basis";
import type { PendingOperation } from "@shared/records/pending-writes";
import type { ZolResult } from "@shared/records/zol-result";
import { travelModel } from "@test/support/records/record-model";
import { DIGEST, recordReference } from "@test/support/records/records";
import { renderWithTexts } from "@test/support/render";
import { act, fireEvent, screen } from "@testing-library/react";
import { type ComponentProps, createRef } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { ok, refused, scriptRecords } from "./scripted-bridge";

type Props = ComponentProps<typeof OperationDialog<string>>;

const button = (name: string) => screen.getByRole<HTMLButtonElement>("button", { name });
/** The last of the buttons that close: the one at the foot. */
const footClose = () => screen.getAllByRole<HTMLButtonElement>("button", { name: "Close" }).at(-1)!;
const note = () => screen.getByLabelText<HTMLInputElement>("Note");
const areFieldsDisabled = () => note().closest("fieldset")!.disabled;
const isLocked = () => screen.queryByText(/^Close this review\./) !== null;
const submit = () => act(async () => fireEvent.submit(note().form!));
const pressEscape = () => act(async () => fireEvent.keyDown(document.body, { key: "Escape" }));
const leave = () => useContentNavigation.getState().section("ws", "Harbour", "files");

/** A dialog whose requests the test answers one by one. */
function openDialog(props: Partial<Props> = {}) {
  const requests: { id: string; reply(result: ZolResult<string>): Promise<void>; fail(): Promise<void> }[] =
    [];
  const close = vi.fn();
  const view = renderWithTexts(
    <OperationDialog<string>
      workspaceId="ws"
      title="Record payment"
      close={close}
      save={(id) =>
        new Promise((resolve, reject) => {
          requests.push({
            id,
            reply: (result) => act(async () => resolve(result)),
            fail: () => act(async () => reject(new Error("gone"))),
          });
        })
      }
      {...props}
    >
      <Field label="Note" />
    </OperationDialog>,
  );
  return { requests, close, unmount: view.unmount };
}

beforeEach(() => useContentNavigation.getState().section("ws", "Harbour", "trips"));

test("only a refusal that the service has settled as invalid can be corrected, under a new request id", async () => {
  const { requests } = openDialog({ invalidHint: "The amount is missing." });
  await submit();
  await requests[0]!.reply(refused("invalid", true));
  expect(screen.getByRole("alert").textContent).toBe("The amount is missing.");
  expect(isLocked()).toBe(false);
  await submit();
  expect(screen.queryByRole("alert")).toBeNull();
  expect(requests[1]!.id).not.toBe(requests[0]!.id);
});

test.for([
  { reply: refused("invalid"), text: /^This configuration is invalid/ },
  { reply: refused("conflict", true), text: "Someone else paid it." },
  { reply: refused("offline"), text: /^The record service is offline/ },
  { reply: { ok: false, error: "", definitive: true } as const, text: /^This record or file is unavailable/ },
  { reply: null, text: /^The record service is offline/ },
])("after $reply nobody can send it again", async ({ reply, text }) => {
  const { requests, close } = openDialog({ conflictHint: "Someone else paid it." });
  await submit();
  if (reply) await requests[0]!.reply(reply);
  else await requests[0]!.fail();
  expect(isLocked()).toBe(true);
  screen.getByText(text);
  expect(areFieldsDisabled()).toBe(true);
  expect(button("Save changes").disabled).toBe(true);
  await submit();
  expect(requests).toHaveLength(1);
  expect(document.activeElement).toBe(footClose());
  await pressEscape();
  expect(close).toHaveBeenCalledOnce();
});

test("a request of open outcome can be repeated on the spot, and only as it was", async () => {
  const { requests, close } = openDialog();
  await submit();
  await requests[0]!.reply(refused("offline"));
  await act(async () => fireEvent.click(button("Resume request")));
  expect(requests[1]!.id).toBe(requests[0]!.id);
  await requests[1]!.reply(ok("saved"));
  expect(close).toHaveBeenCalledOnce();
});

test("what was typed stays when somebody else's change came first, and is saved as another request", async () => {
  const renew = vi.fn<() => Promise<string[] | null>>(async () => ["City: Oslo"]);
  const { requests } = openDialog({ renew });
  await submit();
  await requests[0]!.reply(refused("conflict", true));
  screen.getByText("Changed meanwhile: City: Oslo");
  expect(isLocked()).toBe(false);
  await submit();
  expect(requests[1]!.id).not.toBe(requests[0]!.id);
  await requests[1]!.reply(refused("invalid", true));
  screen.getByText(/Somebody else may have done the same already/);
  await submit();
  // Nothing has changed: the service has another reason, which may pass.
  renew.mockResolvedValue(null);
  await requests[2]!.reply(refused("conflict", true));
  screen.getByText(/^This has changed meanwhile/);
  expect(isLocked()).toBe(false);
  await submit();
  expect(requests[3]!.id).not.toBe(requests[2]!.id);
});

test("when only the revision has moved on it goes out once more by itself, but never after a repeat", async () => {
  const { requests } = openDialog({ renew: async () => NOTHING_TO_CHECK });
  await submit();
  await requests[0]!.reply(refused("conflict", true));
  expect(requests).toHaveLength(2);
  expect(requests[1]!.id).not.toBe(requests[0]!.id);
  expect(areFieldsDisabled()).toBe(true);
  await requests[1]!.reply(refused("conflict", true));
  screen.getByText(/^Somebody else’s change came first/);
  expect(requests).toHaveLength(2);

  await submit();
  await requests[2]!.reply(refused("conflict", true));
  await requests[3]!.reply(refused("offline"));
  await act(async () => fireEvent.click(button("Resume request")));
  expect(requests[4]!.id).toBe(requests[3]!.id);
  await requests[4]!.reply(refused("conflict", true));
  screen.getByText(/^Somebody else’s change came first/);
  expect(requests).toHaveLength(5);
});

test("while it is being saved nothing closes it, and a second press sends nothing", async () => {
  const { requests, close } = openDialog();
  await act(async () => {
    fireEvent.submit(note().form!);
    fireEvent.submit(note().form!);
  });
  expect(requests).toHaveLength(1);
  expect(button("Saving…").getAttribute("aria-busy")).toBe("true");
  expect(areFieldsDisabled()).toBe(true);
  await pressEscape();
  for (const closer of screen.getAllByRole<HTMLButtonElement>("button", { name: "Close" }))
    expect(closer.disabled).toBe(true);
  expect(close).not.toHaveBeenCalled();
  await requests[0]!.reply(ok("saved"));
  expect(close).toHaveBeenCalledOnce();
});

test("a reply that comes after the user went elsewhere closes nothing, and keeps the request id", async () => {
  const onSaved = vi.fn();
  const { requests, close } = openDialog({ onSaved });
  await submit();
  leave();
  await requests[0]!.reply(ok("saved"));
  expect(onSaved).not.toHaveBeenCalled();
  expect(close).not.toHaveBeenCalled();
  await submit();
  expect(requests[1]!.id).toBe(requests[0]!.id);
});

test("a step of a wizard goes on without sending, and a blocked form does nothing", async () => {
  const onNext = vi.fn();
  const steps = openDialog({ onNext, onBack: vi.fn() });
  await submit();
  expect(onNext).toHaveBeenCalledOnce();
  expect(steps.requests).toHaveLength(0);
  expect(button("Previous").disabled).toBe(false);
  steps.unmount();

  const { requests } = openDialog({ blocked: true });
  await submit();
  expect(requests).toHaveLength(0);
  expect(areFieldsDisabled()).toBe(false);
});

test.for([
  { what: "what had it", expected: "opener" },
  { what: "the fallback, when that is gone", isGone: true, expected: "fallback" },
  { what: "the new place, after a navigation", hasLeft: true, expected: "elsewhere" },
])("the focus goes to $what", async ({ isGone, hasLeft, expected }) => {
  const add = (id: string) =>
    document.body.appendChild(Object.assign(document.createElement("button"), { id }));
  const [opener, fallback, elsewhere] = ["opener", "fallback", "elsewhere"].map(add);
  const returnFocusRef = createRef<HTMLElement | null>();
  returnFocusRef.current = fallback!;
  opener!.focus();
  const { unmount } = openDialog({ returnFocusRef });
  await act(async () => note().focus());
  if (isGone) opener!.remove();
  if (hasLeft) {
    leave();
    elsewhere!.focus();
  }
  await act(async () => unmount());
  expect(document.activeElement?.id).toBe(expected);
  for (const element of [opener, fallback, elsewhere]) element!.remove();
});

test("an open request is repeated as it was stored, from its record or for the whole workspace", async () => {
  const input = {
    requestId: "r1",
    modelDigest: DIGEST,
    revision: "3",
    action: "save",
    values: { a: 1 },
  } as const;
  const pending: PendingOperation[] = [
    { kind: "operation", input: { ...input, kind: "defaults", reference: null } },
    {
      kind: "edit",
      input: { ...input, requestId: "r2", action: "update", reference: recordReference("trip", "1") },
    },
  ];
  const [operation, edit] = [
    vi.fn(async () => refused("offline")),
    vi.fn(async () => refused("conflict", true)),
  ];
  const pendingOperations = vi.fn(async () => ok(pending));
  scriptRecords(travelModel(), [], { operation, edit, pendingOperations });

  const { unmount } = renderWithTexts(
    <OperationsRecovery workspaceId="ws" reference={recordReference("trip", "1")} />,
  );
  const resume = await screen.findByRole("button", { name: "Resume request" });
  await act(async () => fireEvent.click(resume));
  expect(edit.mock.calls).toEqual([["ws", pending[1]!.input]]);
  expect(pendingOperations).toHaveBeenCalledTimes(2);
  // Refused for good, it stays until the user puts it away.
  pending.pop();
  unmount();
  const next = renderWithTexts(
    <OperationsRecovery workspaceId="ws" reference={recordReference("trip", "1")} />,
  );
  expect((await screen.findByRole("alert")).textContent).toContain("Not saved: Edit");
  await act(async () => fireEvent.click(button("Put away")));
  expect(screen.queryByRole("alert")).toBeNull();
  next.unmount();

  renderWithTexts(<OperationsRecovery workspaceId="ws" />);
  const [left] = await screen.findAllByRole("button", { name: "Resume request" });
  await act(async () => fireEvent.click(left!));
  expect(operation.mock.calls).toEqual([["ws", pending[0]!.input]]);
});

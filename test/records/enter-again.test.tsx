// @vitest-environment happy-dom

import { OperationsRecovery } from "@renderer/records/operations/operations-recovery";
import type { OruDesktop } from "@shared/bridge/oru-desktop";
import type { PendingOperation } from "@shared/records/pending-writes";
import { travelModel } from "@test/support/records/record-model";
import { DIGEST, RECORD_WORKSPACE, tripRecord } from "@test/support/records/records";
import { renderWithTexts } from "@test/support/render";
import { act, fireEvent, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { ok, refused, scriptRecords } from "./scripted-bridge";

type Zol = OruDesktop["zol"];

const press = (name: string) => act(async () => fireEvent.click(screen.getByRole("button", { name })));

// The first view resumes the request, is refused and asks to enter it again; a second view then
// asks for the same while that is still waiting. Only one new edit may come of it.
test("a refused request is entered again once, though the user comes back and asks twice", async () => {
  const record = tripRecord();
  const input = {
    requestId: "r1",
    modelDigest: DIGEST,
    revision: "3",
    action: "update",
    reference: record.reference,
    values: { name: "Lisbon" },
  } as const;
  const pending: PendingOperation[] = [{ kind: "edit", input }];
  const edit = vi.fn<Zol["edit"]>(async () => {
    // A definitive refusal ends the request on the host too, so it leaves the pending list before
    // the answer is given.
    pending.pop();
    return refused("conflict", true);
  });
  // Each read of the record waits here until the test answers it, which keeps both presses open at
  // the same time.
  const reads: (() => void)[] = [];
  scriptRecords(travelModel(), [], {
    edit,
    // A copy, so that removing a request later doesn't change a list already handed out.
    pendingOperations: async () => ok([...pending]),
    record: () =>
      new Promise((resolve) =>
        reads.push(() =>
          resolve(
            ok({ protocol: "zol-desktop/1", ...RECORD_WORKSPACE, record, modelDigest: DIGEST }) as never,
          ),
        ),
      ),
  });

  const first = renderWithTexts(<OperationsRecovery workspaceId="ws" />);
  await screen.findByRole("button", { name: "Resume request" });
  await press("Resume request");
  await press("Enter again");
  // The host's list is empty by now, yet the new view still offers "Enter again", so the refused
  // request has outlived the view that showed it.
  first.unmount();
  renderWithTexts(<OperationsRecovery workspaceId="ws" />);
  await press("Enter again");
  edit.mockImplementation(async () => refused("offline"));
  // Answering all reads together lets both presses go on at once, which is when a second edit
  // could slip through.
  await act(async () => {
    for (const answer of reads) answer();
  });
  // Each view has read what would be replaced, and so has each press.
  expect(reads).toHaveLength(4);
  // One call came from resuming and one from entering again, though that was pressed twice.
  expect(edit).toHaveBeenCalledTimes(2);

  // The host doesn't hold it, so nothing else would end it.
  await press("Put away");
  expect(screen.queryByRole("button", { name: "Resume request" })).toBeNull();
});

// Two requests are refused, the first with 2,000,000 characters of file content. Both must stay on
// the screen, but only the small one may go into local storage.
test("a refused request with large files takes no room from what else is kept", async () => {
  const input = {
    requestId: "r2",
    modelDigest: DIGEST,
    revision: "3",
    kind: "trip",
    reference: tripRecord().reference,
  } as const;
  const evidence = {
    ...input,
    action: "evidence",
    values: { attachments: [{ content: "A".repeat(2_000_000) }] },
  } as const;
  const payment = { ...input, requestId: "r3", action: "save-fee", values: { reason: "Late" } } as const;
  const pending: PendingOperation[] = [evidence, payment].map((each) => ({ kind: "operation", input: each }));
  scriptRecords(travelModel(), [], {
    pendingOperations: async () => ok([...pending]),
    operation: async () => {
      // Takes the first one off, which matches the click on the first button below.
      pending.shift();
      return refused("conflict", true);
    },
  });
  renderWithTexts(<OperationsRecovery workspaceId="files" />);
  // The number of requests still open before each click: two at first, then one.
  for (const left of [2, 1]) {
    const buttons = await screen.findAllByRole("button", { name: "Resume request" });
    expect(buttons).toHaveLength(left);
    await act(async () => fireEvent.click(buttons[0]!));
  }
  expect(screen.getAllByText(/^Not saved/)).toHaveLength(2);
  // Joins all stored values into one text, so the checks don't depend on the key they are kept
  // under.
  const kept = Object.values({ ...localStorage }).join();
  expect(kept).toContain("r3");
  expect(kept).not.toContain("AAA");
});

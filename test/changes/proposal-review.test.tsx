// @vitest-environment happy-dom

import { ProposalReview } from "@renderer/changes/proposal-review";
import type { ChangeGroup, ChangeProposal } from "@shared/changes/change-proposals";
import type { IpcResult } from "@shared/ipc/ipc-result";
import { renderWithTexts } from "@test/support/render";
import { act, fireEvent, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { changeGroup, changeProposal } from "./proposal";

const button = (name: string) => screen.getByRole<HTMLButtonElement>("button", { name });
/**
 * The async act lets the click's promises and state updates settle before the next line looks at
 * the page.
 */
const press = (name: string) => act(async () => fireEvent.click(button(name)));
/**
 * Document order is kept, so the table checks the order of the buttons too.
 */
const footButtons = () =>
  [...document.querySelectorAll("footer button")].map((element) => element.textContent);

/** A review whose every call the test answers by itself. */
function openReview(proposal: ChangeProposal) {
  const calls: {
    name: string;
    sent: unknown[];
    reply(result: IpcResult<ChangeProposal>): Promise<void>;
    fail(): Promise<void>;
  }[] = [];
  const member = (name: string) =>
    vi.fn(
      (...sent: unknown[]) =>
        new Promise((resolve, reject) => {
          // The call's promise stays open until the test uses reply or fail, so the state in
          // between can be looked at.
          calls.push({
            name,
            sent,
            reply: (result) => act(async () => resolve(result)),
            // A rejection stands for no answer at all, unlike a reply with ok: false, which is a
            // refusal with a code.
            fail: () => act(async () => reject(new Error("gone"))),
          });
        }),
    );
  const names = ["prepare", "apply", "retry", "discard", "revert"];
  // Stubbed before rendering, so the review finds it from the start. It offers just these five
  // calls; another one would throw.
  vi.stubGlobal("oruDesktop", {
    system: { platform: "linux" },
    changes: Object.fromEntries(names.map((name) => [name, member(name)])),
  });
  const close = vi.fn();
  renderWithTexts(<ProposalReview proposal={proposal} close={close} />);
  return { calls, close };
}

const drafted = changeGroup("a");
const dependent = changeGroup("b", { dependsOn: ["a"] });
const receipt = { checkedAt: 1 };
const applied = changeGroup("a", { status: "applied", receipt });
/**
 * Id, revision and digest repeat what changeProposal fills in, so the approval belongs to the
 * proposal shown.
 */
const approved = (...groups: string[]) =>
  ({
    approval: {
      id: "p",
      revision: 1,
      digest: "digest",
      groups,
      at: 0,
      actor: "local-desktop-user",
      connection: "",
    },
  }) as const;

const DISCARD = "Discard";
const REQUEST = "Request changes";
const APPROVE = "Approve and apply selected";
const UNDO = "Draft undo for review";
const REMAINING = "Draft remaining changes";
const REFRESH = "Refresh proposal for new review";
const RETRY = "Check status and retry approved requests";

// Each row overlays fields on a draft of two groups, b depending on a. Small differences decide:
// an unresolved group with nothing attempted can be discarded or retried, but with an error or an
// attempted write just the retry is left. Half-way through, an open group offers the retry, and
// one marked as refused adds the remaining changes.
test.each<[string, Partial<ChangeProposal>, string[]]>([
  ["drafted", {}, [DISCARD, REQUEST, APPROVE]],
  ["not sent yet", { status: "unsent" }, [DISCARD, "Send and see exact changes"]],
  ["discarded", { status: "discarded" }, []],
  ["sent back", { status: "changes-requested" }, [REFRESH]],
  ["applied", { status: "applied", groups: [applied], ...approved("a") }, [UNDO]],
  [
    "applied as far as it was approved",
    { status: "partially-applied", groups: [applied, dependent], ...approved("a") },
    [UNDO, REMAINING],
  ],
  [
    "stopped half-way",
    {
      status: "partially-applied",
      groups: [applied, { ...dependent, status: "unresolved" }],
      ...approved("a", "b"),
    },
    [UNDO, RETRY],
  ],
  [
    "stopped before anything was sent",
    { status: "unresolved", groups: [{ ...drafted, status: "unresolved" }], ...approved("a") },
    [DISCARD, RETRY],
  ],
  [
    "stopped as the service went away",
    {
      status: "unresolved",
      groups: [{ ...drafted, status: "unresolved", error: "offline" }],
      ...approved("a"),
    },
    [RETRY],
  ],
  [
    "stopped at a write without an answer",
    {
      status: "unresolved",
      groups: [{ ...drafted, status: "unresolved", attempted: { records: true } }],
      ...approved("a"),
    },
    [RETRY],
  ],
  [
    "refused for good half-way",
    {
      status: "partially-applied",
      groups: [applied, { ...dependent, status: "unresolved", refused: true }],
      ...approved("a", "b"),
    },
    [UNDO, REMAINING, RETRY],
  ],
  [
    "overtaken",
    {
      status: "conflicted",
      groups: [{ ...drafted, status: "conflicted" }, dependent],
      ...approved("a", "b"),
    },
    [REMAINING, REFRESH],
  ],
])("a proposal that is %s leaves these steps", (_, fields, steps) => {
  openReview(changeProposal([drafted, dependent], fields));
  expect(footButtons()).toEqual(steps);
});

test("what is sent is what was shown, and a new draft forgets what it was drafted on", async () => {
  // Planted so that the refresh below can be shown to drop it.
  const change = { ...drafted.changes[0]!, expectedRevision: "old" };
  const groups = [{ ...drafted, changes: [change] }, dependent] as ChangeGroup[];
  const { calls } = openReview(changeProposal(groups));
  // Both boxes start ticked, so this click takes b out and the approval names group a alone.
  await act(async () => fireEvent.click(screen.getByRole("checkbox", { name: "b" })));
  await press(APPROVE);
  expect(calls[0]).toMatchObject({
    name: "apply",
    sent: ["ws", { id: "p", revision: 1, digest: "digest", groups: ["a"] }],
  });
  // The conflict brings up the refresh button that is pressed next.
  await calls[0]!.reply({ ok: true, value: changeProposal(groups, { status: "conflicted" }) });

  await press(REFRESH);
  expect(calls[1]).toMatchObject({ name: "prepare", sent: ["ws", { proposalId: "p", expectedRevision: 1 }] });
  // The quotes limit the search to a whole JSON string, and the small o keeps it apart from the
  // name Old in the diffs.
  expect(JSON.stringify(calls[1]!.sent)).not.toContain('"old"');
  await calls[1]!.reply({ ok: true, value: changeProposal(groups, { revision: 2 }) });
  // The choice made for revision 1 doesn't carry over: b is ticked again in revision 2.
  expect(screen.getAllByRole<HTMLInputElement>("checkbox").map((box) => box.checked)).toEqual([true, true]);
});

test("a refusal keeps what is shown, a lost answer leaves the outcome open, and nothing closes it meanwhile", async () => {
  const { calls, close } = openReview(changeProposal([drafted]));
  // No reply is given yet, so the review is still waiting when Escape is pressed.
  await press(APPROVE);
  await act(async () => fireEvent.keyDown(document.body, { key: "Escape" }));
  expect([button("Close").disabled, button(APPROVE).disabled]).toEqual([true, true]);
  expect(close).not.toHaveBeenCalled();

  await calls[0]!.reply({ ok: false, error: "conflict" });
  expect(screen.getByRole("alert").textContent).toMatch(
    /^Changes stopped: the saved version changed in the meantime\./,
  );
  // The refusal leaves the draft and its revision as they were, so the same approval can be
  // pressed again.
  expect(screen.getByText("Drafted · Revision 1")).toBeTruthy();
  await press(APPROVE);
  await calls[1]!.fail();
  expect(screen.getByRole("alert").textContent).toMatch(
    /^Changes stopped: it is not known yet whether everything was saved\./,
  );
});

// @vitest-environment happy-dom

import { CopilotArtifactCard } from "@renderer/changes/copilot-artifact-card";
import type { ChangeProposal } from "@shared/changes/change-proposals";
import type { CommsDraft, CommsInput } from "@shared/changes/comms-drafts";
import type { IpcResult } from "@shared/ipc/ipc-result";
import type { PlanChange, TripOrder } from "@shared/records/trip-operation-state";
import { createEmitter } from "@shared/util/emitter";
import { recordReference } from "@test/support/records/records";
import { tripOperationState } from "@test/support/records/trip-state";
import { renderWithTexts } from "@test/support/render";
import { act, cleanup, fireEvent, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { changeGroup, changeProposal } from "./proposal";

/**
 * The async `act` lets the reads and saves started by a click settle before the next step.
 */
const press = (name: string) => act(async () => fireEvent.click(screen.getByRole("button", { name })));
const artifact = { id: "p", workspaceId: "ws", title: "One more night" };

test("the card of a proposal follows it, and opens its review even when it could not be read at first", async () => {
  // The stub returns whatever `answer` holds at the time of the call, so each assignment below
  // takes effect at the next read, be it from a press or from `change`.
  let answer: IpcResult<ChangeProposal> = { ok: false, error: "missing" };
  const changed = createEmitter<[string]>();
  vi.stubGlobal("oruDesktop", {
    system: { platform: "linux" },
    changes: { read: async () => answer, onChanged: changed.on },
  });
  const change = () => act(async () => changed.emit("ws"));
  await act(async () =>
    renderWithTexts(<CopilotArtifactCard artifact={{ ...artifact, kind: "proposal" }} />),
  );

  await press("Open review");
  expect(screen.getByRole("alert").textContent).toMatch(/^Could not load workspace changes\./);
  answer = { ok: true, value: changeProposal([changeGroup("a")]) };
  await press("Open review");
  await change();
  // The review stays open while the card behind it becomes another.
  expect(screen.getByRole("dialog").textContent).toContain("Drafted · Revision 1");
  await press("Close");

  answer = { ok: true, value: changeProposal([changeGroup("a")], { status: "applied" }) };
  await change();
  expect(screen.getByText("Applied")).toBeTruthy();
  // A failed read after a good one must not wipe what is known, so the card keeps the last status.
  answer = { ok: false, error: "storage" };
  await change();
  expect(screen.getByText("Applied")).toBeTruthy();
});

const message: CommsDraft = {
  version: 1,
  id: "p",
  workspaceId: "ws",
  contentAuthority: "",
  revision: 1,
  recipients: ["ana@example.com"],
  subject: "Your room",
  body: "Dear Ana",
  sources: [],
  status: "draft",
  updatedAt: 0,
};

test("what hides in a drafted message is spelled out, and saved as it is seen before it is ready", async () => {
  // Returns the body it was given, as a store would, so the saved draft and the text on screen
  // agree afterwards.
  const commsSave = vi.fn(async (_id: string, { body }: CommsInput) => ({
    ok: true,
    value: { ...message, body },
  }));
  const hiding = { ...message, body: "Dear Ana\u{e0049}\r\n\n\n\n\n\n\n❤️" };
  vi.stubGlobal("oruDesktop", {
    system: { platform: "linux" },
    changes: { commsList: async () => ({ ok: true, value: [hiding] }), commsSave },
  });
  renderWithTexts(<CopilotArtifactCard artifact={{ ...artifact, kind: "comms" }} />);
  await press("Open review");
  const ready = screen.getByRole<HTMLButtonElement>("button", { name: "Ready to send" });
  // What is stored still holds the hidden character, so the text must first be saved in the form
  // that is shown.
  expect(ready.disabled).toBe(true);
  await press("Save as draft");
  expect(commsSave.mock.lastCall?.[1].body).toBe("Dear Ana\\u{e0049}\n\n\n\n\n\n\n❤️");
  expect(ready.disabled).toBe(false);
});

test("a recipient with a comma in the name is one, who was there before, comes in quotes or surname first", async () => {
  const commsSave = vi.fn(async () => ({ ok: true, value: message }));
  // Split at its comma, the first entry would fall into two, and the second holds a lone quote.
  // They must come back unchanged, because they were recipients before.
  const before = ["Moreau, Ada <ada@example.com>", 'Ben 6" <ben@example.com>', "Mia"];
  vi.stubGlobal("oruDesktop", {
    system: { platform: "linux" },
    changes: {
      commsList: async () => ({ ok: true, value: [{ ...message, recipients: before }] }),
      commsSave,
    },
  });
  renderWithTexts(<CopilotArtifactCard artifact={{ ...artifact, kind: "comms" }} />);
  await press("Open review");
  const field = screen.getByLabelText<HTMLInputElement>(/^Recipients/);
  // One line mixes commas, semicolons, a full-width comma and bare spaces as separators. A comma
  // does not always part two people: `Dunn, Eve` before an address is one, surname first, while
  // `Al Ray, Bo Ray` is two.
  const typed = `${field.value}, Cy <cy@example.com>, "Ruiz, Carla" <carla@example.com>; Tom <tom@example.com>，李 <li@example.com>; Dunn, Eve <eve@example.com>; Al Ray, Bo Ray <bo@example.com> Kay, Ned <ned@example.com> pat@example.com sue@example.com`;
  fireEvent.change(field, { target: { value: typed } });
  await press("Save as draft");
  const added = [
    "Cy <cy@example.com>",
    '"Ruiz, Carla" <carla@example.com>',
    "Tom <tom@example.com>",
    "李 <li@example.com>",
    "Dunn, Eve <eve@example.com>",
    "Al Ray",
    "Bo Ray <bo@example.com>",
    "Kay, Ned <ned@example.com>",
    "pat@example.com",
    "sue@example.com",
  ];
  const recipients = [...before, ...added];
  // Order counts as well: those who were there come first, then the new ones as typed.
  expect(commsSave).toHaveBeenCalledWith("ws", expect.objectContaining({ recipients }));
});

test("what the user wrote into a message is saved though the assistant has written it anew meanwhile", async () => {
  // A small store shared by the stub and the test; replacing its first entry plays the assistant's
  // rewriting.
  const drafts = [message];
  vi.stubGlobal("oruDesktop", {
    system: { platform: "linux" },
    changes: {
      commsList: async () => ({ ok: true, value: drafts }),
      // A save without an id creates a draft, here called `own`. One for `p` has to name the
      // current revision or it is refused as a conflict.
      async commsSave(_workspaceId: string, { id = "own", expectedRevision, ...input }: CommsInput) {
        if (id === "p" && expectedRevision !== drafts[0]!.revision) return { ok: false, error: "conflict" };
        drafts.push({ ...message, ...input, id });
        return { ok: true, value: drafts.at(-1) };
      },
    },
  });
  // Unmounts before it mounts again, so whatever text reappears was kept outside the mounted
  // component.
  async function open() {
    cleanup();
    renderWithTexts(<CopilotArtifactCard artifact={{ ...artifact, kind: "comms" }} />);
    await press("Open review");
    return screen.getByLabelText<HTMLTextAreaElement>("Message");
  }
  await open();
  // The open editor still works from revision 1, which makes the first save below fail.
  drafts[0] = { ...message, revision: 2 };

  fireEvent.change(screen.getByLabelText("Message"), { target: { value: "Dear Ana and Rui" } });
  await act(async () => fireEvent.keyDown(document.body, { key: "Escape" }));
  await press("Keep editing");
  await press("Save as draft");
  expect(screen.getByRole("alert").textContent).toContain("changed in the meantime");
  // After the conflict the same button saves without the id, so the text lands in a new draft and
  // the assistant's stays.
  await press("Save as draft");
  expect(screen.queryByRole("alert")).toBeNull();
  expect(drafts.map(({ id, body }) => [id, body])).toEqual([
    ["p", "Dear Ana"],
    ["own", "Dear Ana and Rui"],
  ]);

  fireEvent.change(await open(), { target: { value: "Dear both" } });
  drafts[0] = { ...message, revision: 3, body: "Dear Ana, once more" };
  // `Dear both` was never saved, yet it returns in place of the body of revision 3, with the
  // warning already shown.
  expect((await open()).value).toBe("Dear both");
  expect(screen.getByRole("alert").textContent).toContain("changed in the meantime");
  await press("Save as draft");
  // Saving adds a third draft; neither the rewritten one nor the earlier copy is overwritten.
  expect(drafts.map(({ body }) => body)).toEqual(["Dear Ana, once more", "Dear Ana and Rui", "Dear both"]);
});

test("the card of a trip plan tells the state of the trip's own order", async () => {
  // Five changes are more than the card lists: three are shown and two are summed up in a line.
  const changes: PlanChange[] = ["Ferry", "House", "Dinner", "Guide", "Taxi"].map((title) => ({
    id: title,
    title,
    operation: "remove",
    before: { date: null, time: null },
    after: null,
  }));
  const state = tripOperationState();
  function answerWith(status: TripOrder["status"]) {
    state.data.orders = [{ ...state.data.orders[0]!, id: "p", status, changes }];
  }
  const changed = createEmitter<[string, "content"]>();
  // Each read gets a deep copy, so changing `state` later cannot alter what the card already
  // holds; it has to react to the event.
  vi.stubGlobal("oruDesktop", {
    system: { platform: "linux" },
    zol: { operationRead: async () => ({ ok: true, value: structuredClone(state) }), onChanged: changed.on },
  });
  answerWith("draft");
  const reference = recordReference("trip", "trip-1");
  await act(async () =>
    renderWithTexts(<CopilotArtifactCard artifact={{ ...artifact, kind: "trip-plan", reference }} />),
  );
  // The checks below read this same element, so the card may update the button but not replace it.
  const review = screen.getByRole<HTMLButtonElement>("button", { name: "Review trip changes" });

  await act(async () => fireEvent.click(screen.getByText("5 changes")));
  await screen.findByText("2 more changes in the trip plan.");
  expect(screen.getAllByRole("listitem")).toHaveLength(3);
  expect(screen.queryByText(/^Proposed changes are saved/)).not.toBeNull();
  answerWith("approved");
  await act(async () => changed.emit("ws", "content"));
  expect(screen.getByText("Approved · implementation open")).toBeTruthy();
  expect(screen.queryByText(/^Proposed changes are saved/)).toBeNull();
  expect(review.disabled).toBe(false);
  state.data.orders = [];
  await act(async () => changed.emit("ws", "content"));
  expect(screen.getByText(/^This proposal is no longer available/)).toBeTruthy();
  expect(review.disabled).toBe(true);
});

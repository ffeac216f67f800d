// @vitest-environment happy-dom
import { ActivityReader } from "@renderer/comms/people/activity-reader";
import type { ContactField } from "@renderer/comms/people/cloud-person";
import { AddField, ContactFieldRow } from "@renderer/comms/people/contact-fields";
import { personEvent } from "@renderer/comms/people/person";
import type { CommsEnvelope, CommsRequest } from "@shared/comms/comms-request";
import { renderWithTexts } from "@test/support/render";
import { cleanup, fireEvent, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";

/**
 * A field without a source counts as entered by the owner. The tests set a provider where they
 * need a field from elsewhere.
 */
const origin = { verification: "", sourceProvider: "", sourceObservedAt: "", updatedAt: "", createdAt: "" };
const point = { ...origin, id: "p1", kind: "email", value: "ada@example.test", labels: ["work"] };
const detail = { ...origin, id: "d1", kind: "note", label: "a", displayValue: "Tea", valueJson: {} };

/**
 * Puts in the whole value at once, in place of what was there, rather than adding to it key by
 * key.
 */
const write = (name: string, value: string) =>
  fireEvent.change(screen.getByRole("textbox", { name }), { target: { value } });
const press = (name: string) => fireEvent.click(screen.getByRole("button", { name }));
const isDisabled = (name: string) => screen.getByRole<HTMLButtonElement>("button", { name }).disabled;

function showRow(item: ContactField) {
  // The answers differ on purpose for the tests below: a change that reports false leaves the
  // editor open, and a replacement that reports true closes it.
  const onChange = vi.fn(async () => false);
  const onReplacePoint = vi.fn(async () => true);
  renderWithTexts(
    <ContactFieldRow item={item} cloudId="c" zone="UTC" busy={false} {...{ onChange, onReplacePoint }} />,
  );
  return { onChange, onReplacePoint };
}

test("an address is relabelled in place, and replaced when its value changes", async () => {
  const { onChange, onReplacePoint } = showRow(point);
  press("Edit");
  // The text is split at the commas, each part is trimmed, and the empty one in the middle is
  // dropped.
  write("Label", " home , ,work");
  press("Save");
  const labels = ["home", "work"];
  expect(onChange).toHaveBeenCalledWith({ kind: "cloudPointPatch", id: "c", pointId: "p1", labels });
  expect(onReplacePoint).not.toHaveBeenCalled();

  // The editor is still open, since the first save reported false. Now the value differs as well,
  // so the address is replaced as a whole, with the new labels going along in the same call.
  write("Contact detail", "a@example.test");
  press("Save");
  expect(onReplacePoint).toHaveBeenCalledWith(point, "a@example.test", labels);
  // The editor closes only after the promise has resolved, so its end has to be awaited.
  await vi.waitFor(() => expect(screen.queryByRole("button", { name: "Save" })).toBeNull());
  expect(onChange).toHaveBeenCalledOnce();
});

test("an edit is there after a look elsewhere, unless another text was saved, or it was closed", () => {
  showRow(point);
  press("Edit");
  write("Contact detail", "a@");
  // Takes the row off the page altogether. What was typed must therefore be kept outside the
  // component to be found again.
  cleanup();
  showRow(point);
  press("Edit");
  const typed = () => screen.getByRole<HTMLInputElement>("textbox", { name: "Contact detail" }).value;
  expect(typed()).toBe("a@");
  cleanup();
  // The saved value is another one now. The draft was begun on the old text, so it is given up and
  // the new value is shown.
  showRow({ ...point, value: "ada@new.test" });
  press("Edit");
  expect(typed()).toBe("ada@new.test");
  // Pressing the same button again closes the editor and discards the draft, unlike leaving the
  // page. The row opened next shows its saved value.
  press("Edit");
  cleanup();
  showRow(point);
  press("Edit");
  expect(typed()).toBe(point.value);
});

test("a detail is changed as typed, and only where the owner entered it", () => {
  const { onChange } = showRow(detail);
  press("Edit");
  // Blanks alone count as no text and can't be saved.
  write("Contact detail", "  ");
  expect(isDisabled("Save")).toBe(true);
  write("Contact detail", "Green tea ");
  press("Save");
  // Here the blank at the end is kept, unlike in a new field, and the same text goes into both the
  // shown and the stored value.
  const change = { label: "a", displayValue: "Green tea ", valueJson: { value: "Green tea " } };
  expect(onChange).toHaveBeenCalledWith({ kind: "cloudDetailPatch", id: "c", detailId: "d1", ...change });

  // Drawn beside the first row, which is still on the page. Two buttons to remove but only one to
  // edit show that a detail from a provider can be taken away but not rewritten.
  showRow({ ...detail, sourceProvider: "google" });
  expect(screen.getAllByRole("button", { name: "Remove" })).toHaveLength(2);
  expect(screen.getAllByRole("button", { name: "Edit" })).toHaveLength(1);
});

test("a detail is removed on the first press", () => {
  const { onChange } = showRow(detail);
  press("Remove");
  // The request goes out with this one press, without a question in between.
  expect(onChange).toHaveBeenCalledWith({ kind: "cloudDetailRetire", id: "c", detailId: "d1" });
});

test("a new field is sent trimmed, and keeps its kind for the next", async () => {
  const onAdd = vi.fn(async () => true);
  renderWithTexts(<AddField busy={false} onAdd={onAdd} />);
  fireEvent.change(screen.getByRole("combobox"), { target: { value: "website" } });
  write("Contact detail", " ");
  expect(isDisabled("Add")).toBe(true);
  write("Contact detail", " ada.example ");
  press("Add");
  // The blanks around the value are gone, and a label that was left empty is sent as an empty
  // text.
  expect(onAdd).toHaveBeenCalledWith("website", "ada.example", "");
  // The button locks again once the value has been cleared after the successful save, so this
  // waits for that moment.
  await vi.waitFor(() => expect(isDisabled("Add")).toBe(true));
  const kind = () => screen.getByRole<HTMLSelectElement>("combobox");
  expect(kind().value).toBe("website");

  // By itself it is nothing to come back to.
  fireEvent.change(kind(), { target: { value: "birthday" } });
  cleanup();
  renderWithTexts(<AddField busy={false} onAdd={onAdd} />);
  // A kind that was chosen without any text isn't kept as a draft, so the form starts with its
  // first choice again.
  expect(kind().value).toBe("email");
});

test("a call is told as far as it is known; a memo by its words; either becomes a task", async () => {
  // Creating a task fails, while both kinds of activity get the same reply, with a duration of
  // zero.
  const request = vi.fn(async ({ kind }: CommsRequest) => {
    if (kind === "actionCreate") throw new Error("offline");
    return { processing: { status: "indexed" }, item: { duration_seconds: 0 } } as unknown as CommsEnvelope;
  });
  const show = (kind: string) => {
    const event = personEvent.parse({ id: `${kind}:1`, kind, direction: "incoming", duration_seconds: 45 });
    return <ActivityReader event={event} request={request} onBack={() => {}} />;
  };
  const { rerender } = renderWithTexts(show("call"));
  await vi.waitFor(() => expect(screen.queryByText("Loading feed…")).toBeNull());
  // The reply says 0 seconds and the event itself 45, and the known length wins. getByText throws
  // when nothing matches, so the call is a check in itself.
  screen.getByText("incoming · 45 seconds");

  rerender(show("recording"));
  screen.getByText("Transcript unavailable");
  await screen.findByText("indexed");
  write("What needs to be done?", "Call back");
  press("Add to my work");
  // The alert tells of the failed creation. The text that was typed isn't lost with it, as the
  // steps below show.
  await screen.findByRole("alert");
  // One reading for each activity and one attempt at the task: drawing the reader again doesn't
  // repeat a request.
  expect(request.mock.calls.map(([{ kind }]) => kind)).toEqual(["callShow", "memoShow", "actionCreate"]);

  // What is typed for the one is there again after a look at the other.
  const typed = () => screen.getByRole<HTMLInputElement>("textbox", { name: "What needs to be done?" }).value;
  // The same reader is given another event, so what is typed has to be kept by event, or the
  // memo's text would turn up under the call.
  rerender(show("call"));
  expect(typed()).toBe("");
  rerender(show("recording"));
  expect(typed()).toBe("Call back");

  // Once it is on its way, it is not offered again.
  request.mockReturnValue(new Promise(() => {}));
  // The promise never settles, so the creation is still open when the user looks away. The draft
  // must go when the task is sent, not when the answer comes, or the same task could be sent
  // twice.
  press("Add to my work");
  rerender(show("call"));
  rerender(show("recording"));
  expect(typed()).toBe("");
});

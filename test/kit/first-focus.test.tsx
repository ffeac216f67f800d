// @vitest-environment happy-dom

import { Field } from "@renderer/kit/field";
import { LongForm } from "@renderer/kit/long-form";
import { renderWithTexts } from "@test/support/render";
import { fireEvent, screen } from "@testing-library/react";
import type { ReactNode } from "react";
import { expect, onTestFinished, test, vi } from "vitest";

test("a form has its first focus before the next frame, which a busy machine draws late", async () => {
  // The callback is never run, so focus that waited for a frame would never come.
  vi.spyOn(window, "requestAnimationFrame").mockReturnValue(1);
  renderWithTexts(
    <LongForm title="Add Place" submitLabel="Create" onClose={() => {}} onSubmit={() => {}} startsInField>
      <input aria-label="Name" />
      <input aria-label="Parent" />
    </LongForm>,
  );
  // One turn of the microtask queue is all the time the form gets.
  await Promise.resolve();
  expect(document.activeElement).toBe(screen.getByLabelText("Name"));
});

/**
 * With `startsInField="text"`, none of the controls written out here may take the first focus: a
 * choice, a combobox, a date, a check box and a text area inside a closed disclosure. Only what is
 * passed as `children` can, and it comes last.
 */
const form = (children: ReactNode, wasTyped?: boolean) => (
  <LongForm
    title="Add fee"
    submitLabel="Save"
    onClose={() => {}}
    onSubmit={() => {}}
    startsInField="text"
    wasTyped={wasTyped}
  >
    <select aria-label="Flow" />
    <input aria-label="Client" role="combobox" aria-expanded={false} aria-controls="list" />
    <input aria-label="When" type="datetime-local" />
    <input aria-label="Paid" type="checkbox" />
    <details>
      <textarea aria-label="Remark" />
    </details>
    {children}
  </LongForm>
);
const amount = <input aria-label="Amount" type="number" />;

test("what is typed first goes into the first field for words or an amount, also when that comes late", async () => {
  const { rerender } = renderWithTexts(form(null));
  await Promise.resolve();
  // No field qualifies yet, so the dialog itself holds the focus until one arrives.
  expect(document.activeElement).toBe(screen.getByRole("dialog"));
  rerender(form(amount));
  expect(document.activeElement).toBe(screen.getByLabelText("Amount"));
  // Only the first focus is given.
  screen.getByRole("dialog").focus();
  // The note now stands before the amount and would qualify, but the first focus has already been
  // given.
  rerender(form([<textarea key="note" aria-label="Note" />, amount]));
  expect(document.activeElement).toBe(screen.getByRole("dialog"));
});

test.each([
  ["a note", <textarea key="" aria-label="Reason" defaultValue="Late" />],
  ["a name", <input key="" aria-label="Reason" defaultValue="Late" />],
])("what is typed first goes on with %s that is there", async (_, field) => {
  renderWithTexts(form(field));
  await Promise.resolve();
  const { selectionStart, selectionEnd } = screen.getByLabelText<HTMLInputElement>("Reason");
  // "Late" has four letters, so the caret stands behind the last one with nothing selected.
  expect([selectionStart, selectionEnd]).toEqual([4, 4]);
});

test.each([
  ["has no room for more", <input key="" aria-label="Text" maxLength={3} defaultValue="EUR" />],
  ["nobody has typed", <Field key="" aria-label="Text" madeUp defaultValue="Day" />],
])("what %s is selected, so that it is typed anew", async (_, control) => {
  renderWithTexts(form(control));
  const field = screen.getByLabelText<HTMLInputElement>("Text");
  // The selection is made some time after the focus, hence the polling. "EUR" already fills its
  // three characters, so a caret at its end could add nothing.
  await expect.poll(() => [field.selectionStart, field.selectionEnd]).toEqual([0, 3]);
});

const amountField = () => screen.getByLabelText("Amount");

// On Linux, the middle mouse button would paste what is selected within the click that opens the form.
test.each([
  ["once the click is over", () => {}, [0, 1]],
  ["with a key that comes sooner", () => fireEvent.keyDown(amountField(), { key: "9" }), [1, 1]],
  ["unless the user has pressed a place in it", () => fireEvent.mouseDown(amountField()), [0, 0]],
  ["unless the user is in another field", () => screen.getByLabelText("Flow").focus(), [0, 0]],
])("an amount is selected, so that it is typed anew, %s", async (_, act, [atOnce, inTheEnd]) => {
  // A number input has no selectionStart to read, so calls of `select` are counted instead. The
  // spy sits on the shared prototype and has to be taken off again.
  const select = vi.spyOn(HTMLInputElement.prototype, "select");
  onTestFinished(() => select.mockRestore());
  renderWithTexts(form(amount));
  await Promise.resolve();
  expect(select).not.toHaveBeenCalled();
  act();
  // The pair holds the calls right after the user's act and those after the wait. A key selects at
  // once, giving 1, and the later timer must not select again, so it stays 1.
  expect(select).toHaveBeenCalledTimes(atOnce!);
  await new Promise((resolve) => setTimeout(resolve, 5));
  expect(select).toHaveBeenCalledTimes(inTheEnd!);
});

test("the rest of a double click takes the focus neither from the first field nor from one that comes late", async () => {
  const { rerender } = renderWithTexts(form(null));
  await Promise.resolve();
  const dialog = screen.getByRole("dialog");
  // `detail` is the click count, 2 for the second press of a double click. fireEvent returns false
  // when the default was prevented, and moving the focus is the default of a mouse press.
  const movesFocus = (detail: number) => fireEvent.mouseDown(dialog, { detail });
  expect(movesFocus(2)).toBe(false);
  // The swallowed press doesn't count as the user choosing a place, so the late field still gets
  // the focus.
  rerender(form(amount));
  expect(document.activeElement).toBe(screen.getByLabelText("Amount"));
  // A key ends this protection: the same press now goes through.
  fireEvent.keyDown(dialog, { key: "Tab" });
  expect(movesFocus(2)).toBe(true);
});

test.each([
  ["types", () => fireEvent.keyDown(screen.getByRole("dialog"), { key: "D" })],
  ["presses a place", () => fireEvent.mouseDown(screen.getByRole("dialog"))],
  ["is in another field", () => screen.getByLabelText("Flow").focus()],
])("a late field takes no focus from a user who %s", async (_, act) => {
  const { rerender } = renderWithTexts(form(null));
  await Promise.resolve();
  act();
  // Taken after the act, since one of the acts moves the focus itself. The late field must leave
  // it where the user put it.
  const { activeElement } = document;
  rerender(form(amount));
  expect(document.activeElement).toBe(activeElement);
});

test.each([
  ["filled in", false],
  ["back with what was typed", true],
])("Enter pressed twice on what leads to a form %s doesn't send it unread", (_, wasTyped) => {
  // Only the performance clock is faked, so the test sets how long the form has been open while
  // timers stay real.
  vi.useFakeTimers({ toFake: ["performance"] });
  onTestFinished(() => void vi.useRealTimers());
  renderWithTexts(form(amount, wasTyped));
  const field = screen.getByLabelText("Amount");
  // A prevented keydown keeps the browser from submitting the form, so false means that Enter was
  // held back. It is at 0 ms and no longer at 600 ms.
  const mayEnterSend = () => fireEvent.keyDown(field, { key: "Enter" });
  expect(mayEnterSend()).toBe(false);
  vi.advanceTimersByTime(600);
  expect(mayEnterSend()).toBe(true);
});

test("Enter sends at once what was typed into a form just opened", () => {
  renderWithTexts(form(amount));
  const field = screen.getByLabelText("Amount");
  // No time passes here: typing alone lifts the hold on Enter.
  fireEvent.input(field, { target: { value: "20" } });
  expect(fireEvent.keyDown(field, { key: "Enter" })).toBe(true);
});

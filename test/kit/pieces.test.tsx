// @vitest-environment happy-dom
import { Button } from "@renderer/kit/button";
import { Checkbox } from "@renderer/kit/checkbox";
import { Disclosure, DrawsClosedContext } from "@renderer/kit/disclosure";
import { Field, TextArea } from "@renderer/kit/field";
import { FormDialog } from "@renderer/kit/form-dialog";
import { Item } from "@renderer/kit/item";
import { LongDialog } from "@renderer/kit/long-dialog";
import { ResizeHandle } from "@renderer/kit/resize-handle";
import { SettingRow, SwitchRow } from "@renderer/kit/setting-row";
import { Slider } from "@renderer/kit/slider";
import { Table, TableRow } from "@renderer/kit/table";
import { TooltipLayer } from "@renderer/kit/tooltip";
import { onFormsTyped } from "@renderer/util/open-forms";
import { renderWithTexts } from "@test/support/render";
import { act, fireEvent, render, screen } from "@testing-library/react";
import { useState } from "react";
import { createPortal } from "react-dom";
import { expect, onTestFinished, test, vi } from "vitest";

const button = (name: string) => screen.getByRole("button", { name });

test("a setting's label names its control, and its hint describes it", () => {
  const onChange = vi.fn();
  // The row passes `naming` to its child, and the slider has to spread it to be found by name and
  // description. The input's "14" reaches onChange as a number.
  render(
    <>
      <SettingRow label="Size" hint="In pixels">
        {(naming) => <Slider {...naming} value={12} min={10} max={20} onChange={onChange} />}
      </SettingRow>
      <SwitchRow label="Tray" hint="Keeps running" checked={false} onChange={onChange} />
    </>,
  );
  fireEvent.change(screen.getByRole("slider", { name: "Size", description: "In pixels" }), {
    target: { value: "14" },
  });
  fireEvent.click(screen.getByRole("switch", { name: "Tray", description: "Keeps running" }));
  expect(onChange.mock.calls).toEqual([[14], [true]]);
});

test("a button explains itself, but not over the menu that it has opened", async () => {
  render(
    <>
      <button type="button" data-tooltip="Closed" />
      <button type="button" data-tooltip="Open" data-popup-open />
      <TooltipLayer />
    </>,
  );
  const [closed, open] = screen.getAllByRole("button");
  fireEvent.pointerOver(closed!);
  await screen.findByText("Closed");
  // Faked only now, because findByText above polls with real timers. A second passes without a
  // tooltip, and the one of the first button is gone as well.
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  fireEvent.pointerOver(open!);
  act(() => vi.advanceTimersByTime(1000));
  vi.useRealTimers();
  expect(screen.queryByRole("tooltip")).toBeNull();
});

test("a mixed check box chooses all", () => {
  const onChange = vi.fn();
  render(<Checkbox label="All files" checked="mixed" onChange={onChange} />);
  const box = screen.getByRole<HTMLInputElement>("checkbox", { name: "All files" });
  // The mixed state is a DOM property with no HTML attribute, so it is read from the element.
  expect(box.indeterminate).toBe(true);
  fireEvent.click(box);
  expect(onChange.mock.calls).toEqual([[true]]);
});

test("a field says that the end of a longer paste is missing, but not one for a short code", () => {
  // A browser cuts a paste at maxLength, so a value of exactly that length is the sign that
  // something may be missing. 4,999 of 5,000 gives no notice, and neither does a full field of 3,
  // which is what a code looks like.
  const holding = (length: number) => ({ value: "a".repeat(length), readOnly: true });
  renderWithTexts(
    <>
      <TextArea maxLength={4000} {...holding(4000)} />
      <TextArea maxLength={5000} {...holding(4999)} />
      <Field maxLength={100} {...holding(100)} />
      <Field maxLength={3} {...holding(3)} />
    </>,
  );
  expect(screen.getAllByRole("status").map(({ textContent }) => textContent)).toEqual([
    "Only 4,000 characters fit in here. The end of a longer text is missing.",
    "Only 100 characters fit in here. The end of a longer text is missing.",
  ]);
});

test("a year typed with two digits is refused", () => {
  function Due() {
    const [day, setDay] = useState("");
    return <Field type="date" label="Due" value={day} onChange={({ target }) => setDay(target.value)} />;
  }
  renderWithTexts(<Due />);
  const due = screen.getByLabelText<HTMLInputElement>("Due");
  // To a browser, 0027 is a proper year, so the refusal must come from the field. The same element
  // goes through all the values, which also shows that the refusal is lifted again.
  for (const [day, isValid] of [
    ["0027-02-15", false],
    ["2027-02-15", true],
    ["", true],
  ] as const) {
    fireEvent.change(due, { target: { value: day } });
    expect(due.validity.valid).toBe(isValid);
  }
});

test("a disclosure draws its content when it first opens, and keeps it when closed", () => {
  render(
    <Disclosure title="More">
      <input aria-label="Note" />
    </Disclosure>,
  );
  const details = screen.getByRole<HTMLDetailsElement>("group");
  // Sets `open` and sends the toggle event by hand, as a browser would after a click on the title.
  const toggle = (open: boolean) => fireEvent(Object.assign(details, { open }), new Event("toggle"));
  expect(screen.queryByLabelText("Note")).toBeNull();
  toggle(true);
  const note = screen.getByLabelText("Note");
  toggle(false);
  // The same element must stay in the document, since a new one would have lost what was typed
  // into it.
  expect(note.isConnected).toBe(true);
});

test("a remembered disclosure is drawn while closed only where the user is led to a place, and then stays", () => {
  const view = (isLed: boolean) => (
    <DrawsClosedContext value={isLed}>
      <Disclosure title="History" rememberAs="history">
        An order
      </Disclosure>
    </DrawsClosedContext>
  );
  const { rerender } = render(view(false));
  expect(screen.queryByText("An order")).toBeNull();
  rerender(view(true));
  expect(screen.queryByText("An order")).not.toBeNull();
  // Once drawn, the content outlives the context value that caused it.
  rerender(view(false));
  expect(screen.queryByText("An order")).not.toBeNull();
});

test("an item and a table row open once, and not from their own controls", () => {
  const onOpen = vi.fn();
  render(
    <>
      <Item as="div" title="Session" onOpen={onOpen} actions={<Button>Archive</Button>} />
      <Table label="Trips">
        <tbody>
          <TableRow name="Kyoto" onOpen={onOpen}>
            <td>March</td>
            <td>
              <Button>Edit</Button>
              {createPortal(<p>In a popup</p>, document.body)}
            </td>
          </TableRow>
        </tbody>
      </Table>
    </>,
  );
  for (const other of [button("Archive"), button("Edit"), screen.getByText("In a popup")])
    fireEvent.click(other);
  expect(onOpen).not.toHaveBeenCalled();
  for (const opener of [button("Session"), button("Kyoto"), screen.getByText("March")])
    fireEvent.click(opener);
  // Three clicks, three calls. The button named Kyoto lies within its row, so its click would
  // count twice if both the button and the row answered it.
  expect(onOpen).toHaveBeenCalledTimes(3);
});

// `test.for` passes each entry as one argument instead of spreading it, hence the pair in the
// callback.
test.for([
  [{}, 1],
  [{ busy: true }, 0],
  [{ invalid: true }, 0],
] as const)("a form dialog that is %o submits %i times", async ([state, times]) => {
  const onSubmit = vi.fn();
  renderWithTexts(
    <FormDialog title="Commit" submitLabel="Send" onSubmit={onSubmit} onClose={() => {}} {...state}>
      <Field label="Message" />
    </FormDialog>,
  );
  await screen.findByRole("dialog", { name: "Commit" });
  // Submits the form directly, past the submit button. A disabled button alone would not stop
  // this, so the dialog must refuse by itself while it is busy or invalid.
  fireEvent.submit(screen.getByLabelText<HTMLInputElement>("Message").form!);
  expect(onSubmit).toHaveBeenCalledTimes(times);
});

test("a form dialog whose text would be lost counts as typed until it closes, so that a quit asks", async () => {
  const typedChanged = vi.fn();
  // `onFormsTyped` returns the function that ends the subscription, and it runs when the test is
  // over.
  onTestFinished(onFormsTyped(typedChanged));
  const form = (unsaved: boolean) => (
    <FormDialog title="Theme" submitLabel="Save" onSubmit={() => {}} onClose={() => {}} unsaved={unsaved}>
      <Field label="Name" />
    </FormDialog>
  );
  const { rerender, unmount } = renderWithTexts(form(false));
  rerender(form(true));
  unmount();
  // The first drawing, with nothing unsaved, reports nothing. Unmounting has to report false, or a
  // closed dialog would go on counting as typed.
  expect(typedChanged.mock.calls).toEqual([[true], [false]]);
});

test("a long dialog is named and described by its head, and takes Escape", async () => {
  const onClose = vi.fn();
  renderWithTexts(
    <LongDialog title="Payment" line="Add a record." onClose={onClose}>
      Fields
    </LongDialog>,
  );
  const dialog = await screen.findByRole("dialog", { name: "Payment", description: "Add a record." });
  fireEvent.keyDown(dialog, { key: "Escape" });
  expect(onClose).toHaveBeenCalledOnce();
});

test("a drag ends with its last width, also when the hand lets go before the next frame", () => {
  const onEnd = vi.fn();
  function Pane() {
    const [width, setWidth] = useState(300);
    // `onResizeEnd` reads the width of the drawing it was made in, so calling the one from the
    // first drawing would give 300.
    return (
      <ResizeHandle onResize={(delta) => setWidth((last) => last + delta)} onResizeEnd={() => onEnd(width)} />
    );
  }
  const { container } = renderWithTexts(<Pane />);
  const handle = container.querySelector("div")!;
  // Both are replaced so that the handle takes the pointer as captured throughout the drag.
  handle.setPointerCapture = () => {};
  handle.hasPointerCapture = () => true;
  // One `act` around all three events holds React's drawing back until they are over. The move
  // adds 340 - 300 = 40 to the width of 300, and the end of the drag must still report 340.
  act(() => {
    fireEvent.pointerDown(handle, { clientX: 300 });
    fireEvent.pointerMove(handle, { clientX: 340 });
    fireEvent.lostPointerCapture(handle);
  });
  expect(onEnd).toHaveBeenCalledWith(340);
});

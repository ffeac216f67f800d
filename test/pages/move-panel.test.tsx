// @vitest-environment happy-dom
import { MovePanel } from "@renderer/pages/canvas/move-panel";
import { fireEvent, screen, waitFor } from "@testing-library/react";
import { expect, test } from "vitest";
import { contentBridge, showContent } from "./show-content";

// Two ways of finishing a typed choice, run through the same test.
test.each([
  ["Enter", (field: HTMLElement) => fireEvent.keyDown(field, { key: "Enter" })],
  ["leaving the field", (field: HTMLElement) => fireEvent.blur(field)],
])("a parent that is typed counts on %s, one picked from the list at once", async (_, finish) => {
  const { bridge, store } = contentBridge("travel");
  const idOf = (title: string) => store.snapshot().pages.find((page) => page.title === title)!.id;
  // The ids are looked up by title in the "travel" content. "passed" is an entry that the typing
  // merely goes through on its way to "typed".
  const [moved, passed, typed, picked] = ["Suppliers", "Templates & playbooks", "Trips", "People"].map(idOf);
  const parent = () => store.snapshot().pages.find(({ id }) => id === moved)!.parentId;
  await showContent((panel) => (
    <MovePanel {...panel} page={panel.snapshot.pages.find(({ id }) => id === moved)!} hasDraft={false} />
  ));
  const field = screen.getByLabelText<HTMLSelectElement>("Parent page");
  // A key before each change marks it as typed. The field follows at once, but no command goes
  // out, or the page would be moved under every entry on the way.
  for (const value of [passed, typed]) {
    fireEvent.keyDown(field, { key: "t" });
    fireEvent.change(field, { target: { value } });
  }
  expect([field.value, bridge.command.mock.calls]).toEqual([typed, []]);
  finish(field);
  await waitFor(() => expect(parent()).toBe(typed));
  // The fields are locked while the move is carried out, so the next choice has to wait until they
  // open again.
  await waitFor(() => expect(field.closest("fieldset")!.disabled).toBe(false));

  // A pointer press before the change marks it as picked from the list, so it counts without Enter
  // or a blur. With the typed one, that makes two commands.
  fireEvent.pointerDown(field);
  fireEvent.change(field, { target: { value: picked } });
  await waitFor(() => expect(parent()).toBe(picked));
  expect(bridge.command).toHaveBeenCalledTimes(2);
});

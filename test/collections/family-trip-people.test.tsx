// @vitest-environment happy-dom
import { TripPeople } from "@renderer/collections/family-trips/trip-people";
import { renderWithTexts } from "@test/support/render";
import { fireEvent, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";

test.each([
  ["an", "Oma Anna"],
  ["小明", "王小明"],
])(
  "whoever is chosen from the list by the letters %s doesn't come along under those, too",
  (newName, name) => {
    const setNewName = vi.fn();
    const roster = [name, "Ben"].map((displayName) => ({
      id: displayName,
      displayName,
      archived: false,
    }));
    renderWithTexts(
      <TripPeople
        trip={{ travelers: [] } as never}
        edit={() => {}}
        addPerson={async () => {}}
        {...{ roster, newName, setNewName, readOnly: false }}
      />,
    );
    const choose = (value: string) => fireEvent.change(screen.getByRole("combobox"), { target: { value } });
    choose("Ben");
    expect(setNewName).not.toHaveBeenCalled();
    choose(name);
    expect(setNewName).toHaveBeenCalledWith("");
  },
);

test("a name that is typed in the list adds nobody it passes", async () => {
  const roster = ["Ada", "Adam"].map((displayName) => ({ id: displayName, displayName, archived: false }));
  const edit = vi.fn();
  renderWithTexts(
    <TripPeople
      trip={{ travelers: [] } as never}
      addPerson={async () => {}}
      {...{ edit, roster, newName: "", setNewName: () => {}, readOnly: false }}
    />,
  );
  const list = screen.getByRole<HTMLSelectElement>("combobox");
  for (const value of ["Ada", "Adam"]) {
    fireEvent.keyDown(list, { key: "a" });
    fireEvent.change(list, { target: { value } });
  }
  expect([list.value, edit.mock.calls]).toEqual(["Adam", []]);
  fireEvent.keyDown(list, { key: "Enter" });
  expect(edit).toHaveBeenCalledOnce();
  expect(edit.mock.calls[0]![0]({ travelers: [] }).travelers).toMatchObject([{ personId: "Adam" }]);
});

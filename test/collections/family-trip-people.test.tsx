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

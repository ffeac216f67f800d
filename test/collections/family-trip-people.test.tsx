// @vitest-environment happy-dom
import { TripPeople } from "@renderer/collections/family-trips/trip-people";
import { renderWithTexts } from "@test/support/render";
import { fireEvent, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";

test("whoever is chosen from the list by the first letters doesn't come along under those, too", () => {
  const setNewName = vi.fn();
  const roster = ["Oma Anna", "Ben"].map((displayName) => ({
    id: displayName,
    displayName,
    archived: false,
  }));
  renderWithTexts(
    <TripPeople
      trip={{ travelers: [] } as never}
      edit={() => {}}
      addPerson={async () => {}}
      {...{ roster, newName: "an", setNewName, readOnly: false }}
    />,
  );
  const choose = (value: string) => fireEvent.change(screen.getByRole("combobox"), { target: { value } });
  choose("Ben");
  expect(setNewName).not.toHaveBeenCalled();
  choose("Oma Anna");
  expect(setNewName).toHaveBeenCalledWith("");
});

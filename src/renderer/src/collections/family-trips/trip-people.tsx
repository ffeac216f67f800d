/*
 * Shows the travelers of a trip with their attendance, and below them two ways to add somebody:
 * from the roster, or by typing a new name. Attendance, removals and people from the roster go
 * through `edit` into the plan. A new name takes another way: it is held by the caller through
 * `newName`, and `addPerson` does the adding. When read-only, the names and the attendance remain,
 * but nothing can be changed.
 */
import { Button } from "@renderer/kit/button";
import { Field } from "@renderer/kit/field";
import { focusBeside } from "@renderer/kit/focus-beside";
import { Head } from "@renderer/kit/head";
import { Select } from "@renderer/kit/select";
import { Toolbar } from "@renderer/kit/toolbar";
import { useFocusAfterBusy } from "@renderer/kit/use-focus-after-busy";
import { useKeptFocus } from "@renderer/kit/use-kept-focus";
import { useTypedChoice } from "@renderer/kit/use-typed-choice";
import { isBegunName } from "@renderer/util/typed-name";
import { ATTENDANCES, MAX_PERSON_NAME_LENGTH } from "@shared/records/family-travel";
import type { FamilyTravelPeople } from "@shared/records/family-trip-replies";
import { type FormEvent, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { notTraveling, type Traveler, withTraveler } from "./trip-document";
import type { TripTabProps } from "./trip-tab";

interface TripPeopleProps extends TripTabProps {
  /** All the people that the household plans with. */
  roster: FamilyTravelPeople["rows"];
  /** Whoever is typed comes along. */
  addPerson(): Promise<unknown>;
  /** Somebody's name as it is typed, which outlasts a look at another tab. */
  newName: string;
  setNewName(name: string): void;
}

/** Who comes along. */
export function TripPeople({ readOnly, ...adding }: TripPeopleProps) {
  // `adding` is everything but `readOnly`, and goes on to `AddPeople` as a whole.
  const { trip, edit, roster } = adding;
  const { t } = useTranslation();
  // Its element has a `tabIndex` of -1, so code can focus it without making it a stop for the Tab
  // key.
  const box = useRef<HTMLDivElement>(null);
  useKeptFocus(box, () => box.current);
  // Searches the whole roster, archived people included, though these are no longer offered for
  // adding. So a traveler who was archived later still has a name here.
  const nameOf = (personId: string) =>
    roster.find(({ id }) => id === personId)?.displayName ?? t("familyTravel.personUnavailable");
  // Starts from the travelers in `current`, not from those drawn, so two quick changes don't undo
  // each other.
  const changeTravelers = (change: (travelers: Traveler[]) => Traveler[]) =>
    edit((current) => ({ ...current, travelers: change(current.travelers) }));

  return (
    <div ref={box} tabIndex={-1} className="outline-none">
      <Head of="tab" title={t("familyTravel.people")} />
      <ul className="grid gap-2">
        {trip.travelers.map(({ personId, attendance }) => (
          <li key={personId} tabIndex={-1} className="lineup">
            <span className="strong fill cut">{nameOf(personId)}</span>
            <Select
              aria-label={nameOf(personId)}
              value={attendance}
              disabled={readOnly}
              options={ATTENDANCES.map((value) => ({ value, label: value }))}
              onChange={(next) =>
                changeTravelers((travelers) =>
                  travelers.map((each) =>
                    each.personId === personId ? { ...each, attendance: next } : each,
                  ),
                )
              }
            />
            {!readOnly && (
              <Button
                variant="bare"
                onClick={(event) => {
                  // Has to come before the removal, which takes the row and the clicked button
                  // with it.
                  focusBeside(event);
                  changeTravelers((travelers) => travelers.filter((each) => each.personId !== personId));
                }}
              >
                {t("familyTravel.remove")}
              </Button>
            )}
          </li>
        ))}
      </ul>
      {!readOnly && <AddPeople {...adding} />}
      <p className="small quiet mt-6">{t("familyTravel.rosterScope")}</p>
    </div>
  );
}

/**
 * The two ways meet in `newName`: choosing somebody from the list can also clear what was typed in
 * the field.
 */
function AddPeople({
  trip,
  edit,
  roster,
  addPerson,
  newName,
  setNewName,
}: Omit<TripPeopleProps, "readOnly">) {
  const { t } = useTranslation();
  const [adding, setAdding] = useState(false);
  const nameField = useFocusAfterBusy<HTMLInputElement>(adding);

  // `withTraveler` doesn't check for duplicates. The list does it beforehand, as `notTraveling`
  // leaves out whoever is in the trip already.
  function addKnown(id: string) {
    edit((current) => withTraveler(current, id));
    // Who was found by the first letters is not to come along a second time.
    const { displayName = "" } = roster.find((person) => person.id === id) ?? {};
    // Somebody who isn't in the roster counts as having an empty name here.
    if (isBegunName(newName, displayName)) setNewName("");
    // In the closed list, the next key that scrolls or types would add somebody else.
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
  }

  async function submit(event: FormEvent) {
    // Without this, the browser would submit the form itself and load the page anew.
    event.preventDefault();
    // `adding` spans the whole wait for `addPerson`, and the focus hook of the name field follows
    // it. The name isn't cleared here, since the caller holds it.
    setAdding(true);
    await addPerson();
    setAdding(false);
  }

  return (
    <Toolbar className="mt-4">
      <Select
        aria-label={t("familyTravel.addFromRoster")}
        options={[
          { value: "", label: t("familyTravel.addFromRoster") },
          ...notTraveling(trip, roster).map(({ id, displayName }) => ({ value: id, label: displayName })),
        ]}
        {...useTypedChoice("", addKnown)}
      />
      <form className="lineup" onSubmit={submit}>
        <Field
          ref={nameField}
          short
          aria-label={t("familyTravel.newPerson")}
          placeholder={t("familyTravel.newPerson")}
          maxLength={MAX_PERSON_NAME_LENGTH}
          value={newName}
          onChange={({ target }) => setNewName(target.value)}
        />
        <Button type="submit" disabled={newName.trim() === ""}>
          {t("familyTravel.addPerson")}
        </Button>
      </form>
    </Toolbar>
  );
}

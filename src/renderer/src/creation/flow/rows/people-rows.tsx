/*
 * Shows the people of a trip as editable rows, with the client's own people offered above them as
 * quick additions. The rows belong to the caller: additions, removals and edits are made with the
 * helpers that `editRows` builds from `rows` and `change`. What a row's `existingId` holds when it
 * is added decides how its fields look further down, as a picker for a known person or as empty
 * inputs for a new one.
 */
import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { onAdd } from "@renderer/kit/on-add";
import { Toolbar } from "@renderer/kit/toolbar";
import { displayValue } from "@renderer/records/display-value";
import { editRows } from "@renderer/util/edit-rows";
import type { PersonRow, RouteLegRow } from "@shared/records/trip-creation";
import { Plus } from "lucide-react";
import { useTranslation } from "react-i18next";
import { PersonFields } from "./person-fields";
import { RowFields, type RowsPlace } from "./row-fields";
import { useClientPeople } from "./use-client-people";

const MAX_PEOPLE = 30;

interface PeopleRowsProps extends RowsPlace {
  legs: RouteLegRow[];
  rows: PersonRow[];
  change(rows: PersonRow[]): void;
}

/**
 * `existingId` has three states: null is a new person typed in by hand, "" is a link whose person
 * is still to be chosen, and other text is the id of the chosen record. `key` names the row
 * itself, so it can be edited or removed before there is a record. `clientId` keeps the client it
 * was added for, which lets a later change of client be noticed.
 */
const newPerson = (existingId: string | null, clientId: string): PersonRow => ({
  key: crypto.randomUUID(),
  existingId,
  name: "",
  email: "",
  phone: "",
  role: "companion",
  involvement: "traveling",
  start: "",
  end: "",
  notes: "",
  scope: "all",
  legs: [],
  addToClient: false,
  clientRole: "unspecified",
  clientId,
});

/** Who travels, and who helps. */
export function PeopleRows({ workspaceId, model, input, legs, rows, change }: PeopleRowsProps) {
  const { t } = useTranslation();
  // With no client chosen this is "", and the hook below then suggests nobody.
  const clientId = String(input.values.client_id ?? "");
  const suggestions = useClientPeople(workspaceId, model, clientId);
  const { edit, remove, add } = editRows(rows, change);
  const isFull = rows.length >= MAX_PEOPLE;
  const clientPerson = model.entities.find(({ key }) => key === "client_person");

  /** A mother and a daughter may be called alike: their roles then tell them apart. */
  function suggestedName({ reference, title, relationship }: (typeof suggestions)[number]): string {
    // Equal titles count only between different records, so a person is not their own namesake.
    // Two people titled "Ann" get their roles, as in "Ann · Mother"; a single "Ann" stays "Ann".
    const hasNamesake = suggestions.some(
      (each) => each.title === title && each.reference.recordId !== reference.recordId,
    );
    // Without a namesake, or without this entity in the model, the chain ends in a falsy value
    // that the filter below drops together with its separator.
    const role = hasNamesake && clientPerson && displayValue(relationship, clientPerson, "role");
    return [title, role].filter(Boolean).join(" · ");
  }

  return (
    <>
      <p className="quiet">{t("tripFlow.peopleHint")}</p>
      {suggestions.length > 0 && (
        <>
          <Head of="group" title={t("tripFlow.suggestions")} />
          <Toolbar>
            {suggestions.map((person) => {
              // The record's id is also what the added row holds as `existingId`, so the button
              // goes dead once that person has a row and comes back when the row is removed.
              const { recordId } = person.reference;
              return (
                <Button
                  key={recordId}
                  size="short"
                  icon={Plus}
                  disabled={rows.some(({ existingId }) => existingId === recordId)}
                  onClick={() => add(newPerson(recordId, clientId))}
                >
                  {suggestedName(person)}
                </Button>
              );
            })}
          </Toolbar>
        </>
      )}
      {rows.map((person, index) => (
        <RowFields
          key={person.key}
          title={t("tripFlow.personNumber", { number: index + 1 })}
          onRemove={() => remove(person.key)}
        >
          <PersonFields
            workspaceId={workspaceId}
            model={model}
            person={person}
            clientId={clientId}
            trip={input.values}
            legs={legs}
            edit={(changes) => edit(person.key, changes)}
          />
        </RowFields>
      ))}
      <Toolbar>
        <Button disabled={isFull} onClick={onAdd(() => add(newPerson("", clientId)))}>
          {t("zolFlow.linkExisting")}
        </Button>
        <Button icon={Plus} disabled={isFull} onClick={onAdd(() => add(newPerson(null, clientId)))}>
          {t("tripFlow.newPerson")}
        </Button>
      </Toolbar>
    </>
  );
}

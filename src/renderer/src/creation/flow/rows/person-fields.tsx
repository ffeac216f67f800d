/*
 * Edits one person's row: identity, role, days, the legs taken part in, and whether they join the
 * client's people. Nothing is kept here: each input sends a partial change through `edit`, and the
 * new row comes back as `person`. The identity and membership parts get the same props, because
 * both must compare or store the row's client along with their own fields. Warnings about days or
 * clients are worked out anew on each render and block no input.
 */
import { LinkButton } from "@renderer/kit/button";
import { Checkbox } from "@renderer/kit/checkbox";
import { Labelled } from "@renderer/kit/field";
import { Notice } from "@renderer/kit/notice";
import { SelectField } from "@renderer/kit/select-field";
import { isOutsideTrip } from "@shared/records/operation-issues";
import { isOfOtherClient, type PersonRow, type RouteLegRow } from "@shared/records/trip-creation";
import type { CreateFlowInput } from "@shared/records/zol-create-flow";
import type { ZolModel } from "@shared/records/zol-model";
import { isLikelyDay } from "@shared/util/calendar-day";
import { useTranslation } from "react-i18next";
import { ReferencePicker } from "../../pickers/reference-picker";
import { RowOption, RowText } from "./row-fields";

/**
 * Shared by all three components here, so that the props can be passed on whole.
 */
interface PersonFieldsProps {
  workspaceId: string;
  model: ZolModel;
  person: PersonRow;
  /** The trip's client. */
  clientId: string;
  trip: CreateFlowInput["values"];
  /**
   * Legs are shown by their place in this list but stored by key, so a person keeps the right legs
   * when the route is put in another order.
   */
  legs: RouteLegRow[];
  /**
   * Takes only the fields that change. Fields that depend on each other, such as `scope` and
   * `legs`, must come in one call.
   */
  edit(changes: Partial<PersonRow>): void;
}

/** One person of a trip: who it is, and in what part of the trip. */
export function PersonFields(props: PersonFieldsProps) {
  const { model, person, clientId, trip, legs, edit } = props;
  const { t } = useTranslation();
  // Each day is tested by itself, as a range with no end, so that the notice can name the very day
  // that doesn't fit. For a trip from the 1st to the 10th and a person from the 3rd to the 12th,
  // the 3rd passes and the 12th is found. If both days are outside, the start is named.
  const outside = [person.start, person.end].find(
    // While a year is being typed, its first digits are one of long ago.
    (day) => isLikelyDay(day) && isOutsideTrip({ start: day, end: "" }, trip),
  );
  // The membership part appears only if the model has this entity and the entity has a `creation`.
  const clientPerson = model.entities.find(({ key }) => key === "client_person");

  return (
    <>
      {!person.addToClient && isOfOtherClient(person, clientId) && (
        <Notice variant="warn">{t("tripFlow.otherClient")}</Notice>
      )}
      <Identity {...props} />
      <RowOption
        label={t("tripFlow.role")}
        model={model}
        of={["participant", "role"]}
        value={person.role}
        onChange={(role) => edit({ role })}
      />
      <RowOption
        label={t("tripFlow.involvement")}
        model={model}
        of={["participant", "involvement"]}
        value={person.involvement}
        onChange={(involvement) => edit({ involvement })}
      />
      <RowText
        label={t("tripFlow.from")}
        type="date"
        value={person.start}
        onChange={(start) => edit({ start })}
      />
      <RowText label={t("tripFlow.until")} type="date" value={person.end} onChange={(end) => edit({ end })} />
      {outside && (
        <Notice variant="warn">
          {t("tripOps.outsideTripDates", {
            date: outside,
            start: trip.start_date || t("tripOps.notScheduled"),
            end: trip.end_date || t("tripOps.notScheduled"),
          })}
        </Notice>
      )}
      <SelectField
        label={t("tripFlow.participation")}
        value={person.scope}
        options={[
          { value: "all", label: t("tripFlow.wholeTrip") },
          { value: "selected", label: t("tripFlow.selectedLegs") },
        ]}
        onChange={(scope) => edit(scope === "all" ? { scope, legs: [] } : { scope })}
      />
      {person.scope === "selected" && (
        <div className="flex flex-wrap gap-x-4 gap-y-2 self-end py-1.5">
          {legs.map(({ key }, index) => (
            <Checkbox
              key={key}
              label={t("tripFlow.legNumber", { number: index + 1 })}
              checked={person.legs.includes(key)}
              onChange={(checked) => {
                // The key is taken out before it may be put back, so a leg can't be listed twice.
                // The list follows the order of ticking, not of travel: with ["a", "b"], unticking
                // "a" and ticking it again gives ["b", "a"]. Choosing the whole trip empties the
                // list, so old ticks don't come back with "selected".
                const others = person.legs.filter((leg) => leg !== key);
                edit({ legs: checked ? [...others, key] : others });
              }}
            />
          ))}
        </div>
      )}
      {clientPerson?.creation && <Membership {...props} />}
      <RowText
        label={t("tripFlow.notes")}
        span="full"
        value={person.notes}
        onChange={(notes) => edit({ notes })}
      />
    </>
  );
}

/**
 * Picks a known person or takes the details of a new one. Nothing in here turns one kind into the
 * other: that was settled when the row was added.
 */
function Identity({ workspaceId, model, person, clientId, edit }: PersonFieldsProps) {
  const { t } = useTranslation();
  const label = t("tripFlow.person");
  // The test is for null and not for a falsy value: "" means a link that waits for its person and
  // must still show the picker.
  if (person.existingId !== null)
    return (
      <Labelled label={label} starred hint={t("zolFlow.existingHint")} span="full">
        {(control) => (
          <ReferencePicker
            {...control}
            workspaceId={workspaceId}
            model={model}
            field={{ label, entity: "traveler", required: true }}
            value={person.existingId ?? ""}
            // Who is chosen now is chosen for this client. To join its people, they still need a new yes.
            onChange={(existingId) => edit(person.addToClient ? { existingId } : { existingId, clientId })}
            allowCreate={false}
          />
        )}
      </Labelled>
    );
  // For a new person only the name is marked as required; email and phone may stay empty.
  return (
    <>
      <RowText
        label={t("tripFlow.name")}
        span="full"
        required
        value={person.name}
        onChange={(name) => edit({ name })}
      />
      <RowText
        label={t("tripFlow.email")}
        type="email"
        value={person.email}
        onChange={(email) => edit({ email })}
      />
      <RowText
        label={t("tripFlow.phone")}
        type="tel"
        value={person.phone}
        onChange={(phone) => edit({ phone })}
      />
    </>
  );
}

/** Whether the person also joins the client's people. It was asked for one client, so another one needs a new yes. */
function Membership({ model, person, clientId, edit }: PersonFieldsProps) {
  // Ticking stores the client of that moment with the yes. If it was ticked for client A and the
  // trip then goes to client B, `person.clientId` is still A, so the notice below asks again; its
  // button stores B and the notice goes. The general notice about another client is held back
  // while the box is ticked, so the two don't show together.
  const { t } = useTranslation();
  return (
    <>
      <div data-span="full">
        <Checkbox
          label={t("tripFlow.alsoClient")}
          checked={person.addToClient}
          onChange={(addToClient) => edit({ addToClient, clientId })}
        />
      </div>
      {person.addToClient && (
        <RowOption
          label={t("tripFlow.clientRelationship")}
          model={model}
          of={["client_person", "role"]}
          value={person.clientRole}
          onChange={(clientRole) => edit({ clientRole })}
        />
      )}
      {person.addToClient && person.clientId !== clientId && (
        <Notice
          variant="warn"
          action={<LinkButton onClick={() => edit({ clientId })}>{t("tripFlow.confirmClient")}</LinkButton>}
        >
          {t("tripFlow.clientChanged")}
        </Notice>
      )}
    </>
  );
}

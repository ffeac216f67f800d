/*
 * Edits the defaults that new work starts with: activity, rounding and fee basis, and the headings
 * of each brief. Values shown are the workspace's own where it has some, else those of the
 * blueprint in force, and each change goes back through the draft's write as a whole part. The
 * blueprint in force decides which controls appear, and with neither kind of defaults a short note
 * stands in their place.
 */
import type { Choice } from "@renderer/kit/choice";
import { TextArea } from "@renderer/kit/field";
import { Fields } from "@renderer/kit/fields";
import { Head } from "@renderer/kit/head";
import { SelectField } from "@renderer/kit/select-field";
import { ROUNDING_MINUTES, type WorkspaceBlueprint } from "@shared/records/workspace-blueprint";
import { useTranslation } from "react-i18next";
import type { CustomizationDraft } from "./customization-draft";

type OperationalDefaults = NonNullable<WorkspaceBlueprint["operationalDefaults"]>;
type Activity = OperationalDefaults["time"]["activity"];
type Basis = OperationalDefaults["fees"]["basis"];

/** What new work starts with. */
export function DefaultsSection({ draft }: { draft: CustomizationDraft }) {
  const { t } = useTranslation();
  const { model, current, paused, own, write } = draft;
  const { operationalDefaults, briefDefaults } = current;
  const briefs = Object.entries(briefDefaults);
  // Headings are edited as one text with a line for each. Blank lines must survive while typing:
  // pressing Enter after "Goals" gives ["Goals", ""], and dropping the empty entry at once would
  // swallow the new line.
  return (
    <>
      <Fields disabled={paused}>
        {operationalDefaults && <OperationalFields draft={draft} defaults={operationalDefaults} />}
        {briefs.length > 0 && (
          <Head of="group" title={t("blueprint.briefDefaults")} line={t("blueprint.briefDefaultsHint")} />
        )}
        {briefs.map(([key, headings]) => (
          <TextArea
            key={key}
            label={model.entities.find((entity) => entity.key === key)?.label ?? key}
            rows={5}
            value={(own(`briefDefaults.${key}`) ?? headings).join("\n")}
            onChange={({ target }) => write(`briefDefaults.${key}`, target.value.split("\n"))}
            onBlur={() => {
              // Blank lines go when the field loses focus, so ["Goals", "", "Risks"] becomes
              // ["Goals", "Risks"]; the headings that stay are not trimmed. If the workspace has
              // no value of its own, nothing is written, so merely passing through the field
              // creates no customization. A text of blank lines alone is stored as an empty list,
              // which does not fall back to the blueprint's headings.
              const typed = own(`briefDefaults.${key}`)?.filter((heading) => heading.trim());
              if (typed) write(`briefDefaults.${key}`, typed);
            }}
          />
        ))}
      </Fields>
      {!operationalDefaults && briefs.length === 0 && (
        <p className="quiet">{t("customization.noDefaults")}</p>
      )}
    </>
  );
}

interface OperationalFieldsProps {
  draft: CustomizationDraft;
  defaults: OperationalDefaults;
}

function OperationalFields({ draft, defaults }: OperationalFieldsProps) {
  const { t } = useTranslation();
  const { model, own, write } = draft;
  // The draft replaces whole parts, so the changed field is later written together with the rest
  // of this merged value. Writing the activity alone would lose the rounding.
  const time = { ...defaults.time, ...own("operationalDefaults.time") };
  const fees = { ...defaults.fees, ...own("operationalDefaults.fees") };
  // The choices come from the model's own activity field; a model without that entity, field or
  // options gives an empty list.
  const activities = model.entities.find(({ key }) => key === "time_entry")?.fields.activity?.options ?? [];
  const bases: Choice<Basis>[] = [
    { value: "fixed", label: t("tripFlow.fixed") },
    { value: "hourly", label: t("tripFlow.hourly") },
  ];

  // The select works with strings, so the minutes are turned into text for display and back into a
  // number before writing: 15 would travel as "15" and be stored as 15.
  return (
    <>
      <Head of="group" title={t("travelOps.operationalDefaults")} line={t("travelOps.defaultsHint")} />
      <SelectField
        label={t("travelTime.activity")}
        value={time.activity}
        options={activities.map(({ key, label }) => ({ value: key as Activity, label }))}
        onChange={(activity) => write("operationalDefaults.time", { ...time, activity })}
      />
      <SelectField
        label={t("travelTime.rounding")}
        span="short"
        value={String(time.roundingMinutes)}
        options={ROUNDING_MINUTES.map((minutes) => ({ value: `${minutes}`, label: `${minutes}` }))}
        onChange={(minutes) =>
          write("operationalDefaults.time", { ...time, roundingMinutes: Number(minutes) })
        }
      />
      <SelectField
        label={t("tripFlow.basis")}
        span="short"
        value={fees.basis}
        options={bases}
        onChange={(basis) => write("operationalDefaults.fees", { basis })}
      />
    </>
  );
}

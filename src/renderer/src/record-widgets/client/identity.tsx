/*
 * Draws the heading of a client's page from the shared client object: name and monogram, kind and
 * city, a short cut of the notes, and the buttons. The record may still be null, so the widget has
 * two states. Without it the page's title and the profile button stand alone under the eyebrow;
 * with it the details appear, and a trip can be planned from here if trips can be created.
 */
import { ZolCreateControls } from "@renderer/creation/flow/zol-create-controls";
import { Button } from "@renderer/kit/button";
import { Head, Meta, Monogram } from "@renderer/kit/head";
import { Toolbar } from "@renderer/kit/toolbar";
import { Widget } from "@renderer/kit/widgets";
import { displayValue, valueText } from "@renderer/records/display-value";
import { MapPin } from "lucide-react";
import { useTranslation } from "react-i18next";
import type { ClientWidgetProps } from "./client-page";

/** Names the client, in place of the page's own title. */
export function Identity({ client, span }: ClientWidgetProps) {
  const { t } = useTranslation();
  const { snapshot, page, model, experience, record, openTab } = client;
  // An empty record title falls back to the page's title as well, which ?? would not do.
  const name = record?.title || page.title;
  // Kind, city and notes are null without a record, and the markup leaves out whatever is falsy,
  // so no separate loading state is needed.
  const kind = record && displayValue(record, experience.client, "kind");
  const city = record && valueText(record, "city");
  const notes = record && valueText(record, "notes");
  // Serves only as a flag. It is falsy without a record too, which is why the create controls can
  // read the record's id and title with no further check; they use them to fill in the new trip's
  // client field.
  const canPlan = record && experience.trip.creation;
  return (
    <Widget span={span}>
      <Head
        of="page"
        className="mb-4"
        lead={<Monogram large name={name} />}
        eyebrow={t("clientPage.relationship")}
        title={name}
        line={
          <>
            {(kind || city) && (
              <Meta>
                {kind && <span>{kind}</span>}
                {city && (
                  <span>
                    <MapPin className="icon" />
                    {city}
                  </span>
                )}
              </Meta>
            )}
            {notes && <p className="read soft two-lines mt-2">{notes}</p>}
          </>
        }
      />
      <Toolbar className={canPlan ? "-ml-3" : undefined}>
        {canPlan && (
          <ZolCreateControls
            workspaceId={snapshot.workspaceId}
            name={model.label ?? ""}
            model={model}
            entity={experience.trip}
            compact
            label={t("clientPage.planTrip")}
            initialValues={{ [experience.clientField]: record.reference.recordId }}
            context={{ field: experience.clientField, id: record.reference.recordId, title: record.title }}
          />
        )}
        <Button onClick={() => openTab("overview")}>{t("clientPage.openProfile")}</Button>
      </Toolbar>
    </Widget>
  );
}

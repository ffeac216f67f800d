import { RecordEditControls } from "@renderer/creation/editing/record-edit-controls";
import { LinkButton } from "@renderer/kit/button";
import { Disclosure } from "@renderer/kit/disclosure";
import { Fact, Facts } from "@renderer/kit/facts";
import { Meta } from "@renderer/kit/head";
import { Toolbar } from "@renderer/kit/toolbar";
import { displayValue } from "@renderer/records/display-value";
import type { ZolReference } from "@shared/content/workspace-references";
import type { ZolEntity } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { useTranslation } from "react-i18next";

export const linkedPlaces = ({ references }: ZolRecord) =>
  Object.entries(references).filter(([, { reference }]) => reference.entity === "place");

/** The places that this one belongs to. */
export function PlaceLinks({ record, open }: { record: ZolRecord; open(place: ZolReference): void }) {
  const linked = linkedPlaces(record);
  if (linked.length === 0) return null;
  return (
    <Meta className="mb-6">
      {linked.map(([field, { reference, title }]) => (
        <LinkButton key={field} onClick={() => open(reference)}>
          {title}
        </LinkButton>
      ))}
    </Meta>
  );
}

interface PlaceDetailsProps {
  workspaceId: string;
  record: ZolRecord;
  place: ZolEntity;
}

/** All that the record says of the place, and the way to correct it. */
export function PlaceDetails({ workspaceId, record, place }: PlaceDetailsProps) {
  const { t } = useTranslation();
  const told = Object.entries(place.fields)
    .filter(([key]) => key !== "id" && key !== place.titleField)
    .map(([key, { label }]) => ({ key, label, text: displayValue(record, place, key) }))
    .filter(({ text }) => text);
  return (
    <Disclosure title={t("destinations.catalogDetails")} rememberAs="place-details">
      <Facts>
        {told.map(({ key, label, text }) => (
          <Fact key={key} label={label}>
            {text}
          </Fact>
        ))}
      </Facts>
      <Toolbar className="mt-3 empty:hidden">
        <RecordEditControls workspaceId={workspaceId} entity={place} record={record} />
      </Toolbar>
    </Disclosure>
  );
}

/*
 * Lists a record's values as labelled facts. The entity from the model decides which keys are
 * listed and how they are labelled, and `PropertyValue` then picks the form of each: a link,
 * folded JSON or plain text. The model may come later than the record, so each use of the entity
 * has to work without it.
 */
import { LinkButton } from "@renderer/kit/button";
import { Disclosure } from "@renderer/kit/disclosure";
import { Fact, Facts } from "@renderer/kit/facts";
import { openReference } from "@renderer/references/follow-reference";
import { linkedTitle } from "@shared/content/readable-title";
import { zolContentReference } from "@shared/content/workspace-references";
import type { ZolField, ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { useTranslation } from "react-i18next";
import { NO_VALUE, own, valueText } from "./display-value";

interface RecordPropertiesProps {
  record: ZolRecord;
  /** Until it is there, the fields go by their keys. */
  model: ZolModel | null;
}

/** All that a record says, but for empty fields that its lists don't show either. */
export function RecordProperties({ record, model }: RecordPropertiesProps) {
  const entity = model?.entities.find(({ key }) => key === record.reference.entity);
  // The title field is left out, and an empty field stays only if it is a column of the entity.
  // With `{ name: "A", status: null, note: null }`, title field `name` and columns `["status"]`,
  // only `status` is listed. Without an entity there is no title field to leave out, so every
  // given value shows.
  const shown = Object.entries(record.values).filter(
    ([key, value]) => key !== entity?.titleField && (isGiven(value) || entity?.columns.includes(key)),
  );
  return (
    <Facts>
      {shown.map(([key]) => {
        const field = entity && own(entity.fields, key);
        return (
          <Fact key={key} label={field?.label ?? key} long={field?.type === "textarea"}>
            <PropertyValue record={record} name={key} field={field} />
          </Fact>
        );
      })}
    </Facts>
  );
}

/**
 * Only undefined and null are missing; 0, false and an empty string are given.
 */
const isGiven = (value: unknown) => value !== undefined && value !== null;

/**
 * A reference goes first, whatever the field's type, so a linked value reads as a title and not as
 * its raw content.
 */
function PropertyValue({ record, name, field }: { record: ZolRecord; name: string; field?: ZolField }) {
  const { t } = useTranslation();
  const linked = own(record.references, name);
  const value = record.values[name];
  if (linked)
    return (
      <LinkButton className="text-left" onClick={() => openReference(zolContentReference(linked.reference))}>
        {linkedTitle(linked)}
      </LinkButton>
    );
  // A string is shown as it stands, since stringifying it would add quotes and escapes; other
  // values are indented by two spaces.
  if (isGiven(value) && field?.type === "json")
    return (
      <Disclosure variant="slight" title={t("menu.view")}>
        <pre className="overflow-x-auto">
          {typeof value === "string" ? value : JSON.stringify(value, null, 2)}
        </pre>
      </Disclosure>
    );
  return valueText(record, name, field) || NO_VALUE;
}

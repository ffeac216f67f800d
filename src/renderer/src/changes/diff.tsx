import { Badge } from "@renderer/kit/badge";
import { Table } from "@renderer/kit/table";
import type { ChangeDiff } from "@shared/changes/change-proposals";
import type { TextKey } from "@shared/i18n/translate";
import { useTranslation } from "react-i18next";
import { changedFields } from "./readable";

const PAGE_FIELDS = new Map<string, TextKey>([
  ["title", "changes.fields.title"],
  ["body", "changes.fields.body"],
  ["document", "changes.fields.document"],
  ["parentId", "changes.fields.parent"],
  ["nextPageId", "changes.fields.next"],
  ["recordBinding", "changes.fields.binding"],
  ["trashed", "changes.fields.trash"],
  ["archived", "changes.fields.archived"],
]);

/** One record or page, before and after. */
export function Diff({ diff }: { diff: ChangeDiff }) {
  const { t } = useTranslation();
  const { label, labels = {}, before } = diff;

  function nameOf(key: string): string {
    const own = Object.hasOwn(labels, key) && labels[key];
    const known = PAGE_FIELDS.get(key);
    return own || (known ? t(known) : key.replaceAll("_", " "));
  }

  return (
    <>
      <h4 className="strong mt-3 mb-1 flex items-center gap-2 wrap-anywhere">
        {label}
        {!before && <Badge variant="good">{t("changes.newItem")}</Badge>}
      </h4>
      <Table label={label} variant="change">
        <thead>
          <tr>
            <th>{t("changes.field")}</th>
            <th>{t("changes.before")}</th>
            <th>{t("changes.after")}</th>
          </tr>
        </thead>
        <tbody>
          {changedFields(diff).map((field) => (
            <tr key={field.key}>
              <th scope="row">{nameOf(field.key)}</th>
              <td>{field.before}</td>
              <td>{field.after}</td>
            </tr>
          ))}
        </tbody>
      </Table>
    </>
  );
}

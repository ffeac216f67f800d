/*
 * Shows one changed record or page as a table with a row for each field that changedFields
 * returns. Values are plain text, except a page's document, which BlockRows splits into rows of
 * blocks when both sides can be read as documents.
 */
import { Badge } from "@renderer/kit/badge";
import { showHidden } from "@renderer/kit/show-hidden";
import { Table } from "@renderer/kit/table";
import type { ChangeDiff } from "@shared/changes/change-proposals";
import { type PageDocument, validPageDocument } from "@shared/content/page-document";
import type { TextKey } from "@shared/i18n/translate";
import { useTranslation } from "react-i18next";
import { type BlockDocuments, BlockRows } from "./block-rows";
import { changedFields } from "./readable";

/**
 * Names for the fields of a page, as translation keys; nameOf turns to them when the diff brings
 * no label.
 */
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

/**
 * Null counts as a document, since a new page has none before the change.
 */
const isDocument = (value: unknown): value is PageDocument | null =>
  value === null || validPageDocument(value);

/** Null for a record, which may have a field of the same name. */
function pageDocuments({ kind, before, after }: ChangeDiff): BlockDocuments | null {
  // A new item has no before at all, and a side may lack the field; both become null here.
  const [old, next] = [before?.document ?? null, after.document ?? null];
  // If either side fails the check, the caller falls back to an ordinary text row, so a malformed
  // document is still shown.
  return kind === "page" && isDocument(old) && isDocument(next) ? { before: old, after: next } : null;
}

/** One record or page, before and after. */
export function Diff({ diff }: { diff: ChangeDiff }) {
  const { t } = useTranslation();
  const { label, labels = {}, before } = diff;

  function nameOf(key: string): string {
    // The diff's own label wins, then the page's name, then the key: "due_date" reads "due date".
    // Without hasOwn, a key such as "constructor" would find what every object inherits.
    const own = Object.hasOwn(labels, key) && labels[key];
    const known = PAGE_FIELDS.get(key);
    return own || (known ? t(known) : key.replaceAll("_", " "));
  }

  return (
    <>
      <h4 className="strong mt-3 mb-1 flex items-center gap-2 wrap-anywhere">
        {showHidden(label)}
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
          {changedFields(diff).map(({ key, ...texts }) => {
            // False for other keys and null for what isn't a page's document; both go on to the
            // plain row.
            const documents = key === "document" && pageDocuments(diff);
            if (documents) return <BlockRows key={key} name={nameOf(key)} {...documents} />;
            return (
              <tr key={key}>
                <th scope="row">{nameOf(key)}</th>
                <td>{showHidden(texts.before)}</td>
                <td>{showHidden(texts.after)}</td>
              </tr>
            );
          })}
        </tbody>
      </Table>
    </>
  );
}

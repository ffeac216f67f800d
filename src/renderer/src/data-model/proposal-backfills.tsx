/*
 * Lists the backfills in a proposal's input, each with a description of what is copied and a count
 * of records. The count is found by position, so the backfills of the review and of the receipt
 * have to be in the same order as those of the input. An entry that fails `validBackfill` keeps
 * its place in the list and its count.
 */
import { Disclosure } from "@renderer/kit/disclosure";
import { type Backfill, type SchemaProposal, validBackfill } from "@shared/records/schema-proposals";
import { useTranslation } from "react-i18next";
import { tableLabel } from "./field-type";

/** The records that a proposal copies, and how many of them. */
export function ProposalBackfills({ proposal }: { proposal: SchemaProposal }) {
  const { t } = useTranslation();
  const { backfills } = proposal.input;
  return (
    <Disclosure title={t("schema.backfills")} defaultOpen={backfills.length > 0}>
      {backfills.length === 0 ? (
        <p className="quiet">{t("schema.noBackfills")}</p>
      ) : (
        <ul className="grid gap-4">
          {backfills.map((backfill, index) => (
            <li key={index} className="grid gap-1 wrap-anywhere">
              {validBackfill(backfill) ? (
                <CopiedFields proposal={proposal} backfill={backfill} />
              ) : (
                // What can't be explained is still shown to the one who approves it.
                <code className="code">{JSON.stringify(backfill)}</code>
              )}
              <CopiedRecords proposal={proposal} index={index} />
            </li>
          ))}
        </ul>
      )}
    </Disclosure>
  );
}

/**
 * Rendered only for a backfill that passed `validBackfill`, so its fields are read here without
 * further checks.
 */
function CopiedFields({ proposal, backfill }: { proposal: SchemaProposal; backfill: Backfill }) {
  const { t } = useTranslation();
  const { entities } = proposal.model;
  const { sourceEntity, targetEntity, whereNotEmpty, fields } = backfill;

  function origin({ sourceField, sourceId, value }: Backfill["fields"][string]) {
    // A source field comes first, then the id of the source record, and a fixed value is what
    // remains. Writing the value as JSON keeps types apart: the text "5" appears with its quotes,
    // the number 5 without.
    return sourceField ?? (sourceId === undefined ? JSON.stringify(value) : t("schema.sourceId"));
  }

  return (
    <>
      <strong className="strong">
        {t("schema.copyFromTo", {
          from: tableLabel(entities, sourceEntity),
          to: tableLabel(entities, targetEntity),
        })}
      </strong>
      <p className="quiet">
        {whereNotEmpty ? t("schema.whereNotEmpty", { field: whereNotEmpty }) : t("schema.allRows")}
      </p>
      <ul className="code">
        {Object.entries(fields).map(([field, from]) => (
          <li key={field}>
            {field} ← {origin(from)}
          </li>
        ))}
      </ul>
    </>
  );
}

/** Known once the proposal was checked against the data. */
function CopiedRecords({ proposal, index }: { proposal: SchemaProposal; index: number }) {
  const { t } = useTranslation();
  const { review, receipt } = proposal;
  // No review means no line, whatever else the proposal holds.
  if (!review) return null;
  // Once there is a receipt, its count replaces that of the review, and the wording changes with
  // it: with 12 in the review and 11 in the receipt, the line tells of 11 copied. A position
  // without an entry counts as 0.
  const count = (receipt ?? review).backfills[index]?.count ?? 0;
  return <p>{receipt ? t("schema.rowsCopied", { count }) : t("schema.rowsToCopy", { count })}</p>;
}

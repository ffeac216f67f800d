/*
 * Lists what a proposal adds, one table row per change, inside a disclosure. It takes the proposal
 * itself as its props and reads only the model and the changes from it. Names of tables and of
 * reference targets are looked up by key in the proposal's model, and a key without a label there
 * is shown as it is.
 */
import { Disclosure } from "@renderer/kit/disclosure";
import { showHidden } from "@renderer/kit/show-hidden";
import { Table, TableRow } from "@renderer/kit/table";
import type { SchemaProposal } from "@shared/records/schema-proposals";
import { useTranslation } from "react-i18next";
import { FieldType, tableLabel } from "./field-type";

/** Every table, field and relationship that a proposal adds. */
export function ProposalAdditions({ model: { entities }, changes }: SchemaProposal) {
  const { t } = useTranslation();
  const label = t("schema.inspectChanges");
  return (
    <Disclosure title={label}>
      <Table label={label}>
        <thead>
          <tr>
            <th scope="col">{t("schema.table")}</th>
            <th scope="col">{t("schema.addition")}</th>
            <th scope="col">{t("schema.type")}</th>
          </tr>
        </thead>
        <tbody>
          {changes.map((change) => {
            // A new table is identified by its own key, the other kinds by their field. The kind
            // is part of the row's React key because a table `visit` and a field `visit` in it
            // would otherwise both come out as `visit visit`.
            const key = change.kind === "entity" ? change.entity : change.field;
            return (
              <TableRow
                key={`${change.kind} ${change.entity} ${key}`}
                name={tableLabel(entities, change.entity)}
              >
                <td>
                  {showHidden(change.label)}
                  <span className="small">{key}</span>
                </td>
                <td>
                  <FieldType
                    type={change.kind === "entity" ? t("schema.newTable") : change.type}
                    target={change.kind === "relationship" ? change.target : undefined}
                    required={change.required}
                    entities={entities}
                  />
                </td>
              </TableRow>
            );
          })}
        </tbody>
      </Table>
    </Disclosure>
  );
}

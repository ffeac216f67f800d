/*
 * Draws one disclosure per entity, whose body is a table of that entity's fields. The full entity
 * list goes down to the field table beside the one entity it draws, because a reference field
 * names its target by key and the label for that key is looked up in the list. When provenance is
 * given, the head and the rows both gain two version columns, so the two conditions have to change
 * together or the cells no longer line up with their headings.
 */
import { Disclosure } from "@renderer/kit/disclosure";
import { Table, TableRow } from "@renderer/kit/table";
import type { SchemaModel, SchemaRelease } from "@shared/records/schema-proposals";
import { useTranslation } from "react-i18next";
import { FieldType } from "./field-type";

type Entity = SchemaModel["entities"][number];

interface ModelTablesProps {
  entities: Entity[];
  /** Adds the versions in which each field appeared and last changed. */
  provenance?: SchemaRelease["provenance"];
}

/** The tables of a record model, each with its fields. */
export function ModelTables({ entities, provenance }: ModelTablesProps) {
  const { t } = useTranslation();
  return entities.map((entity) => (
    <Disclosure
      key={entity.key}
      title={entity.label || entity.key}
      note={t("schema.fieldCount", { count: Object.keys(entity.fields).length })}
    >
      <FieldTable entity={entity} entities={entities} provenance={provenance} />
    </Disclosure>
  ));
}

function FieldTable({ entity, entities, provenance }: ModelTablesProps & { entity: Entity }) {
  const { t } = useTranslation();
  return (
    <Table label={entity.label || entity.key}>
      <thead>
        <tr>
          <th scope="col">{t("schema.field")}</th>
          <th scope="col">{t("schema.type")}</th>
          {provenance && (
            <>
              <th scope="col">{t("schema.introduced")}</th>
              <th scope="col">{t("schema.lastChanged")}</th>
            </>
          )}
        </tr>
      </thead>
      <tbody>
        {Object.entries(entity.fields).map(([key, field]) => {
          // Provenance is keyed by the entity's key and the field's key joined with a dot, so the
          // field `total` of `invoice` is looked up as `invoice.total`. A field without an entry
          // there is shown as introduced and last changed in version 1.
          const { introduced = 1, lastChanged = 1 } = provenance?.[`${entity.key}.${key}`] ?? {};
          return (
            <TableRow key={key} name={field.label || key} line={key}>
              <td>
                <FieldType
                  type={field.type}
                  target={field.type === "ref" ? field.entity : undefined}
                  required={field.required}
                  entities={entities}
                />
              </td>
              {provenance && (
                <>
                  <td>{t("schema.version", { version: introduced })}</td>
                  <td>{t("schema.version", { version: lastChanged })}</td>
                </>
              )}
            </TableRow>
          );
        })}
      </tbody>
    </Table>
  );
}

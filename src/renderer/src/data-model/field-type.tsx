import type { SchemaModel } from "@shared/records/schema-proposals";
import { useTranslation } from "react-i18next";

type Entities = Pick<SchemaModel["entities"][number], "key" | "label">[];

/** What a table is called; one that the model doesn't have goes by its key. */
export const tableLabel = (entities: Entities, key: string): string =>
  entities.find((entity) => entity.key === key)?.label || key;

interface FieldTypeProps {
  type: string;
  /** The entity that a reference points to. */
  target?: string;
  required?: boolean;
  entities: Entities;
}

export function FieldType({ type, target, required, entities }: FieldTypeProps) {
  const { t } = useTranslation();
  return (
    <>
      {target ? t("schema.referenceTo", { entity: tableLabel(entities, target) }) : type}
      {required && <span className="small">{t("schema.required")}</span>}
    </>
  );
}

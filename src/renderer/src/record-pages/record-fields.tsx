import { LinkButton } from "@renderer/kit/button";
import { Fact, Facts } from "@renderer/kit/facts";
import { displayValue, own } from "@renderer/records/display-value";
import { linkedTitle } from "@shared/content/readable-title";
import type { ZolReference } from "@shared/content/workspace-references";
import type { ZolEntity } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { ArrowUpRight } from "lucide-react";
import { useTranslation } from "react-i18next";

interface RecordFieldsProps {
  record: ZolRecord;
  entity: ZolEntity;
  open(reference: ZolReference): void;
  /** All of the entity's own unless given. */
  fields?: string[];
  showId?: boolean;
}

/** The fields of a record that say something. */
export function RecordFields({ record, entity, open, fields, showId = true }: RecordFieldsProps) {
  const { t } = useTranslation();
  const shown = (fields ?? Object.keys(entity.fields)).filter((key) => isShown(record, entity, key));
  return (
    <Facts>
      {shown.map((key) => {
        const field = own(entity.fields, key);
        const linked = own(record.references, key);
        return (
          <Fact key={key} label={field?.label ?? key} long={field?.type === "textarea"}>
            {linked ? (
              <LinkButton
                className="inline-flex items-center gap-1 text-left"
                onClick={() => open(linked.reference)}
              >
                {linkedTitle(linked)} <ArrowUpRight className="icon tiny" />
              </LinkButton>
            ) : (
              displayValue(record, entity, key)
            )}
          </Fact>
        );
      })}
      {showId && (
        <Fact label={t("workspaceHub.recordId")}>
          <code>{record.reference.recordId}</code>
        </Fact>
      )}
    </Facts>
  );
}

/** The title stands over the page already, unless it is that of another record. */
function isShown(record: ZolRecord, { fields, titleField }: ZolEntity, key: string): boolean {
  const value = own(record.values, key);
  if (!own(fields, key) || value === null || value === undefined) return false;
  return key !== titleField || own(record.references, key) !== undefined;
}

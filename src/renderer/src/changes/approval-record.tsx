/*
 * Shows, folded under a title, when a proposal was approved, at which revision and digest, and the
 * approved groups with the actor and role of those that write records.
 */
import { Disclosure } from "@renderer/kit/disclosure";
import { localTime } from "@renderer/util/local-time";
import type { ChangeApproval, ChangeGroup } from "@shared/changes/change-proposals";
import { useTranslation } from "react-i18next";

interface ApprovalRecordProps {
  approval: ChangeApproval;
  groups: ChangeGroup[];
}

/** Who approved what, and in whose name it is written. */
export function ApprovalRecord({ approval, groups }: ApprovalRecordProps) {
  const { t, i18n } = useTranslation();
  // The approval holds ids alone, so titles come from the groups, in their order; an id that
  // matches no group is left out.
  const approved = groups.filter(({ id }) => approval.groups.includes(id));
  return (
    <Disclosure title={t("changes.approvalRecord")}>
      <p>
        {t("changes.approvalDetails", {
          date: localTime(approval.at, i18n.language),
          revision: approval.revision,
        })}
      </p>
      <code className="mt-2 block wrap-anywhere">{approval.digest}</code>
      <ul className="mt-2">
        {approved.map(({ id, title, records }) => (
          <li key={id}>
            {title}
            {records && ` · ${records.principal.actor} / ${records.principal.role}`}
          </li>
        ))}
      </ul>
    </Disclosure>
  );
}

/*
 * Lists a proposal's groups, each with a checkbox and its status, above links to its diffs. It
 * holds no state: a click hands the group's id to onToggle, and the new choice comes back in
 * through selected. The links jump within the page, so their targets must carry the id that
 * diffAnchor gives for the same proposal and diff.
 */
import { Checkbox } from "@renderer/kit/checkbox";
import { showHidden } from "@renderer/kit/show-hidden";
import type { ChangeProposal } from "@shared/changes/change-proposals";
import { useTranslation } from "react-i18next";
import { diffAnchor } from "./review-body";
import { STATUS } from "./status";

interface ChangedItemsProps {
  proposal: ChangeProposal;
  /**
   * Ids of the chosen groups.
   */
  selected: string[];
  /**
   * Locks the checkboxes alone; the links still work.
   */
  disabled: boolean;
  onToggle(groupId: string): void;
}

/** The groups to choose from, and the way to each change. */
export function ChangedItems({ proposal, selected, disabled, onToggle }: ChangedItemsProps) {
  const { t } = useTranslation();
  return (
    <nav className="scroll" aria-label={t("changes.items")}>
      {proposal.groups.map(({ id, title, status, diffs }) => (
        <div key={id} className="mb-3">
          <div className="flex flex-wrap items-center justify-between gap-x-2 pt-2 pr-2 pb-1 pl-8">
            <Checkbox
              className="-ml-6"
              checked={selected.includes(id)}
              disabled={disabled}
              label={<strong className="strong wrap-anywhere">{showHidden(title)}</strong>}
              onChange={() => onToggle(id)}
            />
            <span className="small quiet">{t(STATUS[status].text)}</span>
          </div>
          {diffs.map((diff) => (
            <a key={diff.id} className="row soft pl-8" href={`#${diffAnchor(proposal, diff)}`}>
              <span className="cut">{showHidden(diff.label)}</span>
            </a>
          ))}
        </div>
      ))}
    </nav>
  );
}

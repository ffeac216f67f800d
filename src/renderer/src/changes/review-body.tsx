/*
 * Lays out a proposal group by group: the title, the groups it requires, the error that stopped
 * it, what was written, then its diffs, and last the approval if there is one. Each diff sits in
 * an element whose id comes from diffAnchor, so that other code can find it. Whenever another
 * proposal object arrives, the view scrolls to the first alert.
 */
import { Head } from "@renderer/kit/head";
import { Notice } from "@renderer/kit/notice";
import { showHidden } from "@renderer/kit/show-hidden";
import type { ChangeDiff, ChangeGroup, ChangeProposal } from "@shared/changes/change-proposals";
import { type RefObject, useLayoutEffect } from "react";
import { useTranslation } from "react-i18next";
import { ApprovalRecord } from "./approval-record";
import { Diff } from "./diff";
import { StoppedBy } from "./stopped-by";

/** The element that shows this change in the review. */
export const diffAnchor = ({ id }: ChangeProposal, diff: ChangeDiff) => `change-${id}-${diff.id}`;

interface ReviewBodyProps {
  proposal: ChangeProposal;
  ref: RefObject<HTMLDivElement | null>;
}

/** Every change of a proposal, and what became of it. */
export function ReviewBody({ proposal, ref }: ReviewBodyProps) {
  // After a step the user first has to see what stopped it.
  useLayoutEffect(() => {
    // The first alert in document order wins, and without one the top of the body comes into view.
    // A layout effect runs before the browser paints, so the user doesn't see the old position
    // first.
    const outcome = ref.current?.querySelector("[role=alert]") ?? ref.current;
    outcome?.scrollIntoView();
  }, [proposal, ref]);

  return (
    <div ref={ref} tabIndex={-1} className="grid scroll-mt-5 gap-8 outline-none">
      {proposal.groups.map((group) => (
        <GroupChanges key={group.id} proposal={proposal} group={group} />
      ))}
      {proposal.approval && <ApprovalRecord approval={proposal.approval} groups={proposal.groups} />}
    </div>
  );
}

function GroupChanges({ proposal, group }: { proposal: ChangeProposal; group: ChangeGroup }) {
  const { t } = useTranslation();
  const { title, dependsOn, error, receipt, diffs } = group;
  // Follows the order of the proposal's groups, not that of dependsOn, and drops an id that no
  // group has.
  const required = proposal.groups.filter(({ id }) => dependsOn.includes(id));
  // A part that wasn't written leaves a falsy entry, which filter(Boolean) removes before the
  // join. A receipt with pages alone thus gives one name and no stray comma.
  const written = [receipt?.records && t("changes.records"), receipt?.pages && t("changes.pages")];
  return (
    <section className="min-w-0" aria-label={title}>
      <Head title={showHidden(title)}>
        {required.length > 0 && (
          <span className="small quiet">
            {t("changes.dependsOn", { groups: required.map((each) => each.title).join(", ") })}
          </span>
        )}
      </Head>
      {error && (
        <Notice variant="bad" className="mb-2 scroll-mt-16">
          <StoppedBy error={error} />
          {error === "resume-required" && ` ${t("workspaceContent.errors.resumeRequired")}`}
        </Notice>
      )}
      {receipt && (
        <Notice variant="good" className="mb-2">
          {t("changes.committed", { authorities: written.filter(Boolean).join(", ") })}
        </Notice>
      )}
      {diffs.map((diff) => (
        <div key={diff.id} id={diffAnchor(proposal, diff)}>
          <Diff diff={diff} />
        </div>
      ))}
    </section>
  );
}

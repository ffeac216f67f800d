/*
 * Runs the review dialog of a proposal. The steps that REVIEW_STEPS offers for the current
 * proposal become buttons; a click sends the proposal and the selected groups, and the answer
 * replaces the proposal, which in turn decides the next buttons. A proposal with a single change
 * shows its body alone, others have the list of groups beside it.
 */
import { Button } from "@renderer/kit/button";
import { onFirstClick } from "@renderer/kit/first-click";
import { ListDetail } from "@renderer/kit/list-detail";
import { LongDialog } from "@renderer/kit/long-dialog";
import { Notice } from "@renderer/kit/notice";
import { useFocusAfterBusy } from "@renderer/kit/use-focus-after-busy";
import type { ChangeProposal } from "@shared/changes/change-proposals";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { ChangedItems } from "./changed-items";
import { singleDiff } from "./proposal-size";
import { ReviewBody } from "./review-body";
import { REVIEW_STEPS, type ReviewStep } from "./review-steps";
import { initialSelection, keepSelection, toggleGroup } from "./selection";
import { STATUS } from "./status";
import { StoppedBy } from "./stopped-by";
import { useChangeCall } from "./use-change-call";

interface ProposalReviewProps {
  proposal: ChangeProposal;
  close(): void;
}

/**
 * The user's decision about a proposal. It holds to the proposal that it was opened with, or that the last step
 * answered with, so that nothing on the screen changes under the user's hand; the host refuses what is out of date.
 */
export function ProposalReview({ proposal: opened, close }: ProposalReviewProps) {
  const { t } = useTranslation();
  // The prop is read on mounting alone: a newer one from the parent has no effect until the dialog
  // is opened again.
  const [proposal, setProposal] = useState(opened);
  // Ids of the groups that a step will act on.
  const [selected, setSelected] = useState(() => initialSelection(opened));
  const { busy, error, call } = useChangeCall();
  const bodyRef = useFocusAfterBusy<HTMLDivElement>(busy);
  const { id, title, revision, status, groups } = proposal;

  // The new choice goes to the state and to keepSelection together, so what is kept matches the
  // checkboxes.
  function toggle(group: string) {
    const chosen = toggleGroup(groups, selected, group);
    setSelected(chosen);
    keepSelection(proposal, chosen);
  }

  async function take(step: ReviewStep) {
    const reply = await call(() => step.take(proposal, selected));
    // After a failure the proposal and the selection stay as they were, and the error appears
    // below.
    if (!reply?.ok) return;
    setProposal(reply.value);
    // Here id and revision are still those from before the step. If revision 3 is answered with 4,
    // the groups may differ and the selection starts afresh; if only the status moved, the user's
    // choice stands.
    const isSame = reply.value.id === id && reply.value.revision === revision;
    if (!isSame) setSelected(initialSelection(reply.value));
  }

  // The key changes with the id or revision, so another revision gets a new body without any state
  // left from the last. A mere change of status keeps it.
  const body = <ReviewBody key={`${id}:${revision}`} ref={bodyRef} proposal={proposal} />;
  // No list means no checkboxes, so the selection remains what initialSelection gave.
  const isCompact = singleDiff(proposal) !== undefined;
  return (
    <LongDialog
      title={title}
      line={t(status === "unsent" ? "changes.unsentIntro" : "changes.reviewIntro")}
      onClose={close}
      locked={busy}
      large={!isCompact}
      below={
        error && (
          <Notice variant="bad">
            <StoppedBy error={error} />
          </Notice>
        )
      }
      status={t("changes.statusRevision", { status: t(STATUS[status].text), revision })}
      actions={REVIEW_STEPS.filter((step) => step.isOffered(proposal)).map((step) => (
        <Button
          key={step.label}
          variant={step.variant}
          disabled={busy || (step.needsSelection && selected.length === 0)}
          onClick={onFirstClick(() => take(step))}
        >
          {t(step.label)}
        </Button>
      ))}
    >
      {isCompact ? (
        body
      ) : (
        <ListDetail
          listWidth="16rem"
          list={
            <ChangedItems
              proposal={proposal}
              selected={selected}
              disabled={busy || status !== "drafted"}
              onToggle={toggle}
            />
          }
        >
          {body}
        </ListDetail>
      )}
    </LongDialog>
  );
}

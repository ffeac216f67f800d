/*
 * Shows a proposal as a card with its title, status and a button that opens ProposalReview. When
 * singleDiff finds a lone change, the card shows that change too, open or folded; otherwise the
 * changes are left to the review.
 */
import { Badge } from "@renderer/kit/badge";
import { Button } from "@renderer/kit/button";
import { Disclosure } from "@renderer/kit/disclosure";
import { Head } from "@renderer/kit/head";
import { showHidden } from "@renderer/kit/show-hidden";
import { Widget } from "@renderer/kit/widgets";
import type { ChangeProposal } from "@shared/changes/change-proposals";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Diff } from "./diff";
import { ProposalReview } from "./proposal-review";
import { diffsOf, singleDiff } from "./proposal-size";
import { STATUS } from "./status";

/**
 * The proposal belongs to the caller: the card passes it on and never alters it.
 */
interface ProposalCardProps {
  proposal: ChangeProposal;
  /** Folds a single change, where there is little room. */
  collapseDetails?: boolean;
}

/** A proposal in a list, and the way to its review. */
export function ProposalCard({ proposal, collapseDetails = false }: ProposalCardProps) {
  const { t } = useTranslation();
  // The review is mounted while this is true, so each opening starts anew from the proposal that
  // the card has then.
  const [reviewing, setReviewing] = useState(false);
  const { text, variant } = STATUS[proposal.status];
  const single = singleDiff(proposal);
  // One count for both the fold's title and the button, so the two agree.
  const { length: count } = diffsOf(proposal);
  return (
    <Widget span="full" card aria-label={proposal.title}>
      <Head of="group" title={showHidden(proposal.title)}>
        <Badge variant={variant}>{t(text)}</Badge>
      </Head>
      {single &&
        (collapseDetails ? (
          <Disclosure variant="plain" title={t("changes.changeCount", { count })}>
            <Diff diff={single} />
          </Disclosure>
        ) : (
          <Diff diff={single} />
        ))}
      <Button size="short" className="mt-2 self-start" onClick={() => setReviewing(true)}>
        {t("changes.review", { count })}
      </Button>
      {reviewing && <ProposalReview proposal={proposal} close={() => setReviewing(false)} />}
    </Widget>
  );
}

/*
 * Shows where an open proposal stands and offers to check, publish, discuss or discard it. The
 * buttons don't wait for an answer themselves: they hand a function to `run`, and the owner
 * carries it out and passes `busy` and `error` back as props. Checking, publishing and discarding
 * send a selection derived from the proposal on each render, so they refer to the proposal as it
 * is drawn. Publishing needs a review, no error and a base that isn't stale, while discarding is
 * held back only by `busy`.
 */
import { AssistantButton } from "@renderer/content/assistant-button";
import { Button } from "@renderer/kit/button";
import { onFirstClick } from "@renderer/kit/first-click";
import { Notice } from "@renderer/kit/notice";
import { Toolbar } from "@renderer/kit/toolbar";
import { localTime } from "@renderer/util/local-time";
import type { IpcResult } from "@shared/ipc/ipc-result";
import { type SchemaProposal, schemaSelection } from "@shared/records/schema-proposals";
import { useTranslation } from "react-i18next";
import { SchemaError } from "./schema-error";

interface ProposalActionsProps {
  workspaceId: string;
  proposal: SchemaProposal;
  /** The model has changed since the proposal was made. */
  isStale: boolean;
  busy: boolean;
  error: string | null;
  run(action: () => Promise<IpcResult<SchemaProposal>>): void;
  refresh(): void;
  /** The dialog around it, if there is one. */
  close?(): void;
}

/** What can be done with an open proposal. Only what was checked against the data can be approved. */
export function ProposalActions({
  workspaceId,
  proposal,
  isStale,
  busy,
  error,
  run,
  refresh,
  close,
}: ProposalActionsProps) {
  const { t, i18n } = useTranslation();
  const { schemaReview, schemaApply, schemaDiscard } = oruDesktop.zol;
  const { revision, baseVersion, review } = proposal;
  const selection = schemaSelection(proposal);

  function approve() {
    // Without a digest nothing is sent. Testing the constant narrows its type inside the callback
    // too, and placing it after the spread gives the argument a digest that is sure to be there.
    const { reviewDigest } = selection;
    if (reviewDigest) run(() => schemaApply(workspaceId, { ...selection, reviewDigest }));
  }

  // A stale proposal shows its warning in place of the note on the last check. The version on the
  // publish button is the base plus one, so a proposal made on version 4 is offered as version 5.
  return (
    <div className="grid gap-3">
      {isStale && <Notice variant="bad">{t("schema.stale")}</Notice>}
      {!isStale && review && (
        <Notice variant="plain">
          {t("schema.reviewed", { revision, at: localTime(review.at, i18n.language) })}
        </Notice>
      )}
      {error && <SchemaError code={error} />}
      <Toolbar>
        <Button
          disabled={busy || isStale}
          onClick={onFirstClick(() => run(() => schemaReview(workspaceId, selection)))}
        >
          {t("schema.checkImpact")}
        </Button>
        <Button
          variant="primary"
          disabled={busy || isStale || !review || error !== null}
          onClick={onFirstClick(approve)}
        >
          {busy ? t("schema.working") : t("schema.publish", { version: baseVersion + 1 })}
        </Button>
        <AssistantButton variant="bare" disabled={busy} onLeave={close}>
          {t("schema.discuss")}
        </AssistantButton>
        <Button
          variant="bare"
          disabled={busy}
          onClick={onFirstClick(() => run(() => schemaDiscard(workspaceId, selection)))}
        >
          {t("schema.discard")}
        </Button>
      </Toolbar>
      {error && (
        <Button className="justify-self-start" disabled={busy} onClick={() => refresh()}>
          {t("schema.refresh")}
        </Button>
      )}
    </div>
  );
}

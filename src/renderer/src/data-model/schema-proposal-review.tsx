/*
 * Presents one proposal in full and carries out the steps taken on it. `ProposalActions` hands an
 * action to `run`, which passes it through `useCall`, notes the version from a receipt and asks
 * the owner to read again, so the changed proposal comes back as a prop. What stands at the end is
 * chosen from the published version, the status or, failing both, the open actions.
 */
import { Badge } from "@renderer/kit/badge";
import { Head, Meta } from "@renderer/kit/head";
import { Notice } from "@renderer/kit/notice";
import { showHidden } from "@renderer/kit/show-hidden";
import { useFocusAfterBusy } from "@renderer/kit/use-focus-after-busy";
import { useCall } from "@renderer/util/use-call";
import type { IpcResult } from "@shared/ipc/ipc-result";
import type { SchemaChange, SchemaProposal } from "@shared/records/schema-proposals";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { ProposalActions } from "./proposal-actions";
import { ProposalAdditions } from "./proposal-additions";
import { ProposalBackfills } from "./proposal-backfills";

interface SchemaProposalReviewProps {
  workspaceId: string;
  /** Give the review a key of its id and revision: an approval is for one revision only. */
  proposal: SchemaProposal;
  currentVersion: number;
  /** After each step, and when the user asks for the proposal anew. */
  refresh(): void;
  /** The dialog around it, if there is one. */
  close?(): void;
}

/** One proposed change of the record model, to be checked against the data, published or discarded. */
export function SchemaProposalReview({
  workspaceId,
  proposal,
  currentVersion,
  refresh,
  close,
}: SchemaProposalReviewProps) {
  const { t } = useTranslation();
  const { title, revision, baseVersion, rationale, changes, status, receipt } = proposal;
  // Taken from the reply, so the notice can appear without waiting for the refreshed proposal to
  // arrive with its own status and receipt.
  const [publishedVersion, setPublishedVersion] = useState<number>();
  const { busy, error, call } = useCall();
  // The section carries this ref and `tabIndex={-1}`, which lets code focus it without making it a
  // tab stop. The buttons are disabled during a call, and after it they may have given way to a
  // notice.
  const ref = useFocusAfterBusy<HTMLElement>(busy);
  const countOf = (kind: SchemaChange["kind"]) => changes.filter((change) => change.kind === kind).length;

  async function run(action: () => Promise<IpcResult<SchemaProposal>>) {
    const reply = await call(action);
    // With no reply, or one that isn't ok, the proposal stays as drawn and nothing is read again
    // until the user asks for it.
    if (!reply?.ok) return;
    if (reply.value.receipt) setPublishedVersion(reply.value.receipt.version);
    refresh();
  }

  function outcome() {
    // The version from the reply comes first; otherwise a receipt counts only with the status
    // `applied`.
    const version = publishedVersion ?? (status === "applied" ? receipt?.version : undefined);
    if (version) return <Notice variant="good">{t("schema.published", { version, currentVersion })}</Notice>;
    if (status === "discarded") return <Notice variant="plain">{t("schema.discarded")}</Notice>;
    // A proposal is stale when its base is not the current version: one based on 4 can no longer
    // be published once 5 is current, but it can still be discarded.
    return (
      <ProposalActions
        workspaceId={workspaceId}
        proposal={proposal}
        isStale={baseVersion !== currentVersion}
        busy={busy}
        error={error}
        run={run}
        refresh={refresh}
        close={close}
      />
    );
  }

  return (
    <section ref={ref} tabIndex={-1} className="outline-none" aria-label={title}>
      <p className="small quiet">{t("schema.proposalRevision", { revision })}</p>
      <Head title={showHidden(title)}>
        <Badge>{t("schema.versionChange", { from: baseVersion, to: baseVersion + 1 })}</Badge>
      </Head>
      <p className="wrap-anywhere">{showHidden(rationale)}</p>
      <Meta className="my-3">
        <span>{t("schema.tablesAdded", { count: countOf("entity") })}</span>
        <span>{t("schema.fieldsAdded", { count: countOf("field") })}</span>
        <span>{t("schema.relationshipsAdded", { count: countOf("relationship") })}</span>
      </Meta>
      <ProposalAdditions {...proposal} />
      <ProposalBackfills proposal={proposal} />
      <p className="small quiet mb-4">{t("schema.additiveScope")}</p>
      {outcome()}
    </section>
  );
}

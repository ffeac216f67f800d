/*
 * Shows the chosen time entries as a bill and sends them as one "bill-time" operation. The entries
 * are read from the basis, and the preview is computed from them and the rounding at each render;
 * the table and the digest sent on saving both come from that preview. Doubts about a double
 * charge or a former client only warn. What blocks saving is a missing preview or an empty term.
 */
import { Field } from "@renderer/kit/field";
import { Notice } from "@renderer/kit/notice";
import { SelectField } from "@renderer/kit/select-field";
import { Table } from "@renderer/kit/table";
import { OperationDialog } from "@renderer/records/operations/operation-dialog";
import { sendOperation } from "@renderer/records/operations/send-operation";
import { useBasis } from "@renderer/records/operations/use-basis";
import { sha256 } from "@renderer/util/sha256";
import type { TravelOperations } from "@shared/records/travel-operations";
import { ROUNDING_MINUTES } from "@shared/records/workspace-blueprint";
import {
  billingReviewText,
  type TimeBillingPreview,
  type TimeEntry,
  timeBillingPreview,
} from "@shared/travel/time-billing";
import { minorText, travelText, tripTitle } from "@shared/travel/travel-values";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { FormSubject } from "../forms/form-subject";
import { timeDefaults, timeName } from "./time-entries";
import type { TimesheetProps } from "./timesheet-props";

interface BillingReviewProps extends TimesheetProps {
  /** The ids of the entries. */
  selected: string[];
  close(): void;
}

/**
 * The texts that the user must fill in, each with the key of its label. The order here is the
 * order of the fields, and the names are those under which the values are sent.
 */
const TERMS = {
  description: "travelOps.description",
  payer: "travelOps.payer",
  payee: "travelOps.payee",
  source: "travelOps.agreement",
} as const;

type Term = keyof typeof TERMS;

/** Turns hours into a charge: exactly those, and at the amounts, that the user sees here. `state` must not change. */
export function BillingReview({ workspaceId, model, state, selected, close, refresh }: BillingReviewProps) {
  const { t } = useTranslation();
  // The entries, trips, clients and the operation sent all use this one basis. Reading some of
  // them from `state` instead could mix two versions in one bill.
  const { basis, renew } = useBasis(workspaceId, state, { model });
  // Starts at the model's default, or at 1 without one. The initializer runs once, so a later
  // model doesn't undo what the user chose.
  const [rounding, setRounding] = useState(() => Number(timeDefaults(model)?.roundingMinutes ?? 1));
  const [terms, setTerms] = useState({ description: "", payer: "", payee: model.label ?? "", source: "" });
  // Keeps the order of the records, not that of the selection. An id that has no record in the
  // basis drops out.
  const rows = (basis.data.operations.records.time_entry ?? []).filter(({ id }) => selected.includes(id));
  const preview = timeBillingPreview(rows, rounding);
  const { trip: trips, client: clients } = basis.data.operations.records;
  const doubts = doubtfulEntries(rows, basis.data.operations.records);
  // The heading takes trip and client from the first entry of the preview, and is left out when
  // that trip isn't found.
  const trip = trips?.find(({ id }) => id === preview?.entries[0]?.trip_id);
  const client = clients?.find(({ id }) => id === preview?.entries[0]?.client_id);

  async function save(requestId: string) {
    // Without a preview there is nothing to hash or send, so this answers before any request is
    // made.
    if (!preview) return { ok: false, error: "invalid", definitive: false } as const;
    // Ties the request to the reviewed preview and rounding. Preview, rows, rounding and terms are
    // those of the render that save belongs to, so typing during this wait doesn't change what is
    // sent.
    const review_digest = await sha256(billingReviewText(preview, rounding));
    return sendOperation(workspaceId, basis, {
      requestId,
      action: "bill-time",
      values: () => ({
        entry_ids: rows.map(({ id }) => id),
        rounding_minutes: rounding,
        review_digest,
        ...terms,
      }),
    });
  }

  return (
    <OperationDialog
      workspaceId={workspaceId}
      title={t("travelTime.reviewBilling", { count: selected.length })}
      hint={t("travelTime.billingHint")}
      blocked={!preview || Object.values(terms).some((text) => !text)}
      save={save}
      renew={renew}
      onSaved={refresh}
      close={close}
    >
      {/* Hours of several trips can have the same name in the list. */}
      {trip && <FormSubject name={tripTitle(trip)} line={client ? travelText(client, "name") : ""} />}
      <SelectField
        label={t("travelTime.rounding")}
        value={String(rounding)}
        options={ROUNDING_MINUTES.map((step) => ({
          value: String(step),
          label: `${step} ${t("travelTime.minutes")}`,
        }))}
        onChange={(step) => setRounding(Number(step))}
      />
      {(Object.keys(TERMS) as Term[]).map((term) => (
        <Field
          key={term}
          label={t(TERMS[term])}
          required
          value={terms[term]}
          onChange={({ target }) => setTerms((typed) => ({ ...typed, [term]: target.value }))}
        />
      ))}
      <div data-span="full">
        {doubts.map(([text, entries]) => (
          <Notice key={text} variant="warn" className="mb-3">
            {t(text, { entries })}
          </Notice>
        ))}
        {preview ? (
          <BillTable preview={preview} rows={rows} />
        ) : (
          <Notice variant="warn">{t("travelTime.billingNeedsReview")}</Notice>
        )}
      </div>
    </OperationDialog>
  );
}

/** What would be charged twice, or to the wrong client, after what it says of it. */
function doubtfulEntries(rows: TimeEntry[], { time_entry = [], trip = [] }: TravelOperations["records"]) {
  // Goes through all time entries, not just the chosen ones, because a billed original need not be
  // among those chosen.
  const billed = new Set(time_entry.filter((each) => each.billing_obligation_id).map(({ id }) => id));
  // If A is billed and B corrects A, choosing B is named as a doubt. An entry that corrects
  // nothing is looked up as "undefined" or "null", so no id may be spelled that way.
  const isCharged = ({ correction_of }: TimeEntry) => billed.has(String(correction_of));
  // Compares the client on the entry with the one its trip has now. An entry for c1 on a trip that
  // is now c2's is named; if either has no client, no doubt is raised.
  const isOfFormer = ({ trip_id, client_id }: TimeEntry) =>
    client_id && trip.some((each) => each.id === trip_id && each.client_id && each.client_id !== client_id);
  const nameOf = (entry: TimeEntry) => `${travelText(entry, "date")} · ${timeName(entry)}`;
  // Each pair holds a text key and the joined names. A pair without names is an empty string and
  // is filtered out, so it draws no notice.
  return [
    ["travelTime.billedAlready", rows.filter(isCharged).map(nameOf).join(", ")] as const,
    ["travelTime.formerClient", rows.filter(isOfFormer).map(nameOf).join(", ")] as const,
  ].filter(([, entries]) => entries);
}

/**
 * Names come from `rows` by position, while times and amounts come from the preview, so both must
 * have the same entries in the same order. Raw time is shown in minutes with two decimals: 754
 * seconds give 12.57.
 */
function BillTable({ preview, rows }: { preview: TimeBillingPreview; rows: TimeEntry[] }) {
  const { t, i18n } = useTranslation();
  const { entries, total, currency } = preview;
  return (
    <Table label={t("travelTime.unbilled")}>
      <thead>
        <tr>
          <th scope="col">{t("travelOps.description")}</th>
          <th scope="col" className="number">
            {t("travelTime.raw")}
          </th>
          <th scope="col" className="number">
            {t("travelTime.rounded")}
          </th>
          <th scope="col" className="number">
            {t("travelOps.amount")}
          </th>
        </tr>
      </thead>
      <tbody>
        {entries.map((entry, index) => (
          <tr key={entry.id}>
            <th scope="row">{timeName(rows[index] ?? {})}</th>
            <td className="number">{(entry.raw_seconds / 60).toFixed(2)}</td>
            <td className="number">{entry.billing_minutes}</td>
            <td className="number">{minorText(entry.amount_minor, entry.currency, i18n.language)}</td>
          </tr>
        ))}
      </tbody>
      <tfoot>
        <tr>
          <td colSpan={3} />
          <td className="number">{minorText(total, currency, i18n.language)}</td>
        </tr>
      </tfoot>
    </Table>
  );
}

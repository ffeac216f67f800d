/*
 * Shows what was recorded of a trip's contract and fees as one list inside a disclosure.
 * `commercialHistory` joins the two kinds of event, and the list keeps the order it returns. Each
 * entry is then drawn by its kind: a contract step with its method, note and evidence, or a fee
 * change with its amounts and the fee before and after. Opening a saved record is left to the
 * caller through `onRecord`.
 */
import { Disclosure } from "@renderer/kit/disclosure";
import { Fact, Facts } from "@renderer/kit/facts";
import { Item, Items } from "@renderer/kit/item";
import { own } from "@renderer/records/display-value";
import { localTime } from "@renderer/util/local-time";
import type { ZolReference } from "@shared/content/workspace-references";
import type { ContractEvent, FeeHistoryEvent, FeeSnapshot } from "@shared/records/trip-operation-state";
import type { ZolModel } from "@shared/records/zol-model";
import { commercialHistory } from "@shared/travel/trip-commercial";
import { formatMoney } from "@shared/util/money";
import { useTranslation } from "react-i18next";
import { ContractEvidence } from "./contract-evidence";
import { COMMERCIAL_EVENTS, CONTRACT_METHODS } from "./contract-labels";
import { feeCurrency, feeMoney } from "./fee-money";

interface CommercialHistoryProps {
  model: ZolModel;
  contractEvents?: ContractEvent[];
  feeHistory?: FeeHistoryEvent[];
  onRecord(reference: ZolReference): void;
}

/** All that was recorded of the contract and of the fees. */
export function CommercialHistory({ model, contractEvents, feeHistory, onRecord }: CommercialHistoryProps) {
  const { t, i18n } = useTranslation();
  const entries = commercialHistory(contractEvents, feeHistory);
  // `occurredAt` is what tells the two kinds apart: only contract events may have that field, or a
  // fee change would be drawn as a contract step. The time beside the title is `at`, which is
  // separate from when the step itself took place.
  return (
    <Disclosure title={t("commercial.history")} count={entries.length}>
      {entries.length === 0 ? (
        <p className="quiet">{t("commercial.noHistory")}</p>
      ) : (
        <Items>
          {entries.map((entry) => (
            <Item
              key={entry.id}
              title={t(COMMERCIAL_EVENTS[entry.kind])}
              beside={<time className="small quiet">{localTime(entry.at, i18n.language)}</time>}
            >
              <span className="small quiet">{t("bookingHistory.recordedBy", { by: entry.by })}</span>
              {"occurredAt" in entry ? (
                <ContractEntry event={entry} onRecord={onRecord} />
              ) : (
                <FeeEntry model={model} event={entry} />
              )}
            </Item>
          ))}
        </Items>
      )}
    </Disclosure>
  );
}

function ContractEntry({
  event,
  onRecord,
}: {
  event: ContractEvent;
  onRecord(reference: ZolReference): void;
}) {
  const { t, i18n } = useTranslation();
  const { occurredAt, method, note } = event;
  const occurred = t("commercial.occurred", { date: localTime(occurredAt, i18n.language) });
  return (
    <>
      <span>{`${occurred} · ${t(CONTRACT_METHODS[method])}`}</span>
      {note && <p className="whitespace-pre-wrap wrap-anywhere">{note}</p>}
      <ContractEvidence event={event} onRecord={onRecord} />
    </>
  );
}

/**
 * Either side of the change may be absent, and what is absent is left out of both the summary and
 * the details.
 */
function FeeEntry({ model, event: { before, after, reason } }: { model: ZolModel; event: FeeHistoryEvent }) {
  const { t, i18n } = useTranslation();
  // A missing snapshot, or one for which `feeMoney` gives nothing, adds no amount. A fee going
  // from 100 to 150 thus reads as both amounts with an arrow between them, and one with only an
  // `after` reads as a single amount.
  const amounts = [before, after].flatMap(
    (snapshot) => (snapshot && feeMoney(snapshot.values, model.currency, t, i18n.language)) ?? [],
  );
  // The newer description wins; the older one serves when there is no `after`. If the description
  // or the amounts are empty, `filter(Boolean)` drops them along with their separator.
  const description = (after ?? before)?.values.description;
  return (
    <>
      <span>{[description, amounts.join(" → ")].filter(Boolean).join(" · ")}</span>
      {reason && <p className="whitespace-pre-wrap wrap-anywhere">{reason}</p>}
      <Disclosure variant="slight" title={t("commercial.changeDetails")}>
        <div className="grid gap-3">
          {before && <Snapshot model={model} title={t("commercial.before")} snapshot={before} />}
          {after && <Snapshot model={model} title={t("commercial.after")} snapshot={after} />}
        </div>
      </Disclosure>
    </>
  );
}

interface SnapshotProps {
  model: ZolModel;
  title: string;
  snapshot: NonNullable<FeeSnapshot>;
}

/** A fee as it was. */
function Snapshot({ model, title, snapshot: { values, installments } }: SnapshotProps) {
  const { i18n } = useTranslation();
  // Gives the values their labels as the model names them now. A key that the model doesn't have
  // is shown as it is, so old values stay visible.
  const fields = model.entities.find(({ key }) => key === "fee")?.fields ?? {};
  // The currency is worked out from the snapshot's own values, with the model's currency handed
  // over beside them, so both sides of a change are worded separately.
  const money = (amount: number) => formatMoney(amount, feeCurrency(values, model.currency), i18n.language);
  // Only null and empty text are left out, so a value of 0 is still listed.
  return (
    <section aria-label={title}>
      <p className="label">{title}</p>
      <Facts>
        {Object.entries(values)
          .filter(([, value]) => value !== null && value !== "")
          .map(([key, value]) => (
            <Fact key={key} label={own(fields, key)?.label ?? key}>
              {value}
            </Fact>
          ))}
      </Facts>
      {installments.map(({ label, amount, due }, index) => (
        // Two of them can be the same.
        <p key={`${index}:${label}`}>{`${label} · ${money(amount)} · ${due}`}</p>
      ))}
    </section>
  );
}

import { Badge } from "@renderer/kit/badge";
import { Button } from "@renderer/kit/button";
import { Disclosure } from "@renderer/kit/disclosure";
import { Fact, Facts } from "@renderer/kit/facts";
import { Head, Meta } from "@renderer/kit/head";
import type { TextKey } from "@shared/i18n/translate";
import type { FlatRow } from "@shared/records/travel-operations";
import type { TravelOperationsState } from "@shared/records/zol-operations";
import { sameRow, travelText } from "@shared/travel/travel-values";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { TravelOperationForm } from "../forms/travel-operation-form";
import { madeFrom, type TravelOperationSpec } from "../forms/travel-operation-spec";
import { TravelRecords, type TripRecordsProps } from "../forms/travel-records";
import { TripOperations } from "../plan/trip-operations";
import { decisionForm } from "./decision-forms";

/** The questions and choices that shape a trip. */
export function TravelDecisions(props: TripRecordsProps) {
  return (
    <TravelRecords {...props}>
      {(state, refresh) => <DecisionLog {...props} state={state} refresh={refresh} />}
    </TravelRecords>
  );
}

interface DecisionLogProps extends TripRecordsProps {
  state: TravelOperationsState;
  refresh(): void;
}

function DecisionLog({ workspaceId, model, reference, state, refresh }: DecisionLogProps) {
  const { t } = useTranslation();
  const [opened, setOpened] = useState<{ spec: TravelOperationSpec; state: TravelOperationsState } | null>(
    null,
  );
  const ask = (spec: TravelOperationSpec) => setOpened({ spec, state });
  const { records } = state.data.operations;
  const decisions = records.travel_decision ?? [];

  return (
    <>
      <Head of="tab" title={t("operational.decisions")} line={t("travelDecisions.hint")} className="mb-0">
        <Button variant="primary" onClick={() => ask(decisionForm(t))}>
          {t("travelDecisions.record")}
        </Button>
      </Head>
      {decisions.length === 0 && <p className="quiet">{t("travelDecisions.empty")}</p>}
      {decisions.map((decision) => (
        <Decision
          key={decision.id}
          decision={decision}
          // An answer that somebody else has given meanwhile is superseded, as any other is. The question stays decided.
          onEdit={() =>
            ask(
              madeFrom(records, ({ travel_decision: rows }) => {
                const latest = sameRow(rows, decision);
                const isAnswered = isDecided(latest) && !isDecided(decision);
                return decisionForm(t, latest, isDecided(latest), isAnswered ? "decided" : "open");
              }),
            )
          }
        />
      ))}
      <Disclosure
        title={t("travelDecisions.formalApprovals")}
        rememberAs={`formal-approvals:${reference.recordId}`}
      >
        <div className="pt-4">
          <TripOperations
            workspaceId={workspaceId}
            model={model}
            reference={reference}
            mode="itinerary"
            recovered
          />
        </div>
      </Disclosure>
      {opened && (
        <TravelOperationForm
          workspaceId={workspaceId}
          model={model}
          {...opened}
          close={() => setOpened(null)}
          refresh={refresh}
        />
      )}
    </>
  );
}

const isDecided = (decision: FlatRow) => travelText(decision, "status") === "decided";

const STATUS_LABELS = new Map<string, TextKey>([
  ["open", "travelDecisions.open"],
  ["superseded", "travelDecisions.superseded"],
]);

const DETAILS: [key: string, label: TextKey][] = [
  ["rationale", "travelDecisions.rationale"],
  ["alternatives", "travelDecisions.alternatives"],
  ["source", "travelOps.source"],
];

function Decision({ decision, onEdit }: { decision: FlatRow; onEdit(): void }) {
  const { t } = useTranslation();
  const status = travelText(decision, "status");
  const choice = travelText(decision, "choice");
  return (
    <article className="border-t border-border pt-6">
      <Head
        of="group"
        title={travelText(decision, "question")}
        line={
          <Meta>
            <Badge variant={status === "open" ? "warn" : undefined}>
              {t(STATUS_LABELS.get(status) ?? "travelDecisions.decided")}
            </Badge>
          </Meta>
        }
      >
        {status !== "superseded" && (
          <Button onClick={onEdit}>
            {t(isDecided(decision) ? "travelDecisions.supersede" : "travelDecisions.resolve")}
          </Button>
        )}
      </Head>
      {choice && <p className="read mb-3 wrap-anywhere">{choice}</p>}
      <Facts variant="report">
        <Fact label={t("travelDecisions.maker")}>
          {travelText(decision, "decision_maker") || t("travelDecisions.unassigned")}
        </Fact>
        {DETAILS.map(([key, label]) => {
          const text = travelText(decision, key);
          return (
            text && (
              <Fact key={key} label={t(label)}>
                <span className="whitespace-pre-wrap">{text}</span>
              </Fact>
            )
          );
        })}
      </Facts>
    </article>
  );
}

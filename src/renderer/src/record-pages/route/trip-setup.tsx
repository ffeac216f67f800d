import { openWorkspaceRecord } from "@renderer/content/guarded-navigation";
import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { Item, Items } from "@renderer/kit/item";
import { StepMark } from "@renderer/kit/steps";
import { Waiting } from "@renderer/kit/waiting";
import { Widget, Widgets } from "@renderer/kit/widgets";
import { TripPeople } from "@renderer/people/trip-people";
import { ReadErrorMessage } from "@renderer/records/zol-error-message";
import { CONTRACT_STATUS } from "@renderer/travel/money/commercial/contract-labels";
import { TripDateWarning } from "@renderer/travel/plan/arrangements/trip-date-warning";
import { useTripOperations } from "@renderer/travel/use-operations";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { contractStatus } from "@shared/travel/trip-commercial";
import { outsideTripDates } from "@shared/travel/trip-presentation";
import { type ReactNode, useState } from "react";
import { useTranslation } from "react-i18next";
import { bookingTally, legDates, legPlace } from "./trip-progress";
import { TripSetupEditor, type TripWithSetup } from "./trip-setup-editor";

interface TripSetupProps {
  workspaceId: string;
  model: ZolModel;
  /** The trip. */
  record: ZolRecord;
}

/** How far a trip has come, where it leads, and who is on it. */
export function TripSetup({ workspaceId, model, record }: TripSetupProps) {
  const { t } = useTranslation();
  const { reference } = record;
  const { value, error, refresh } = useTripOperations(workspaceId, reference);
  const [editing, setEditing] = useState(false);
  if (!value?.setup) {
    if (error) return <ReadErrorMessage error={error} value={value} />;
    return !value && <Waiting>{t("workspaceHub.loading")}</Waiting>;
  }

  const state: TripWithSetup = { ...value, setup: value.setup };
  const people = model.queries.find(({ id }) => id === "trip:related:participants");
  return (
    <Widgets>
      <Progress
        state={state}
        openTab={(tab) => void openWorkspaceRecord(workspaceId, model.label ?? "", reference, tab)}
      />
      <Widget span={people ? "main" : "full"}>
        <Head title={t("tripFlow.route")}>
          {state.setup.canRoute && (
            <Button variant="bare" size="short" onClick={() => setEditing(true)}>
              {t("tripFlow.editRoute")}
            </Button>
          )}
        </Head>
        <Legs state={state} trip={record} />
      </Widget>
      {people && (
        <Widget span="aside">
          <TripPeople workspaceId={workspaceId} model={model} record={record} query={people} compact />
        </Widget>
      )}
      {editing && (
        <TripSetupEditor
          {...{ workspaceId, model, record, state }}
          close={() => setEditing(false)}
          saved={() => {
            void refresh();
            setEditing(false);
          }}
        />
      )}
    </Widgets>
  );
}

function Progress({ state, openTab }: { state: TripWithSetup; openTab(tab: string): void }) {
  const { t } = useTranslation();
  const { done, attention, total } = bookingTally(state);
  return (
    <Widgets variant="two-up" data-span="full">
      <Metric
        label={t("tripOps.bookings")}
        value={t("tripOverview.bookingCount", { done, total })}
        onOpen={() => openTab("bookings")}
      >
        {attention > 0 && (
          <span className="warn">{t("tripOverview.needAttention", { count: attention })}</span>
        )}
      </Metric>
      <Metric
        label={t("commercial.contract")}
        value={t(CONTRACT_STATUS[contractStatus(state.data.contractEvents)])}
        onOpen={() => openTab("fees")}
      >
        <span className="quiet">{t("tripPage.commercial")}</span>
      </Metric>
    </Widgets>
  );
}

interface MetricProps {
  label: string;
  value: string;
  onOpen(): void;
  children: ReactNode;
}

function Metric({ label, value, onOpen, children }: MetricProps) {
  return (
    <button type="button" className="card" onClick={onOpen}>
      <span className="quiet">{label}</span>
      <span className="read strong">{value}</span>
      {children}
    </button>
  );
}

function Legs({ state: { setup, tripDates }, trip }: { state: TripWithSetup; trip: ZolRecord }) {
  const { t } = useTranslation();
  return (
    <Items>
      {setup.legs.map((leg, index) => {
        const { reference, values } = leg;
        const dates = legDates(leg, setup, trip);
        const notes = typeof values.notes === "string" ? values.notes : "";
        return (
          <Item key={reference.recordId} lead={<StepMark>{index + 1}</StepMark>} title={legPlace(leg)}>
            {dates && <span className="small quiet">{dates.join(" – ") || t("tripFlow.datesOptional")}</span>}
            {/* The legs keep their days when the trip moves, and proposals name them. */}
            <TripDateWarning
              date={dates?.find((day) => outsideTripDates(day, tripDates))}
              dates={tripDates}
            />
            {notes && <p className="soft whitespace-pre-wrap wrap-anywhere">{notes}</p>}
          </Item>
        );
      })}
    </Items>
  );
}

import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { LongDialog } from "@renderer/kit/long-dialog";
import { Notice } from "@renderer/kit/notice";
import { SelectField } from "@renderer/kit/select-field";
import { StoredText } from "@renderer/kit/stored-text";
import { Waiting } from "@renderer/kit/waiting";
import { OperationsRecovery } from "@renderer/records/operations/operations-recovery";
import { shownTitle } from "@shared/content/readable-title";
import type { ZolDocument } from "@shared/records/zol-record";
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { ContractDialog } from "../money/commercial/contract-dialog";
import { FeeDialog } from "../money/commercial/fee-dialog";
import { TripAction } from "../plan/trip-action";
import { bookingTasks } from "./filed-trips";
import { UpdateChoices, type UpdateName } from "./update-choices";
import { useFiledTrips } from "./use-filed-trips";

interface IntakeUpdatesProps {
  workspaceId: string;
  /** A document that was just filed. */
  file: ZolDocument;
  close(): void;
}

/** Offers what a filed document can prove: a confirmation, a contract, a fee. Each is a decision of its own. */
export function IntakeUpdates({ workspaceId, file, close }: IntakeUpdatesProps) {
  const { t } = useTranslation();
  const heading = useRef<HTMLHeadingElement>(null);
  const { found, trip, setTripId, state, failed } = useFiledTrips(workspaceId, file);
  const [chosenBooking, setChosenBooking] = useState<string | null>(null);
  const [update, setUpdate] = useState<UpdateName | null>(null);
  const bookingId = chosenBooking ?? found?.bookingId ?? "";
  const tasks = state ? bookingTasks(state) : [];
  const chosen = tasks.find(({ task }) => task.itemId === bookingId);
  const dialog = { workspaceId, intakeEvidence: file, close: () => setUpdate(null) };

  return (
    <LongDialog
      title={t("intake.reviewUpdates")}
      line={t("intake.updatesHint")}
      onClose={close}
      actions={<Button onClick={close}>{t("common.close")}</Button>}
    >
      <div className="grid grid-cols-[minmax(0,1fr)] gap-4">
        <Head of="group" title={file.name} titleRef={heading} className="mb-0" />
        {failed && <Notice variant="bad">{t("intake.error")}</Notice>}
        {!found && !failed && <Waiting>{t("workspaceHub.loading")}</Waiting>}
        {found && !trip && <p>{t("intake.linkTrip")}</p>}
        {found && trip && (
          <>
            <SelectField
              label={t("intake.trip")}
              value={trip.reference.recordId}
              options={found.trips.map(({ reference, title }) => ({
                value: reference.recordId,
                label: shownTitle(title, reference.recordId),
              }))}
              onChange={setTripId}
            />
            {file.excerpt && <StoredText>{file.excerpt}</StoredText>}
            <UpdateChoices
              category={file.category}
              state={state}
              tasks={tasks}
              bookingId={bookingId}
              onBooking={setChosenBooking}
              onUpdate={setUpdate}
            />
            <OperationsRecovery workspaceId={workspaceId} reference={trip.reference} />
          </>
        )}
      </div>
      {found && trip && state && update === "confirm" && chosen && (
        <TripAction
          {...dialog}
          {...chosen}
          model={found.model}
          initial={state}
          // A verified booking has nothing left to confirm.
          action={chosen.task.accepted ? "attach-evidence" : "confirm"}
          onSaved={close}
          returnFocusRef={heading}
        />
      )}
      {state && (update === "sent" || update === "signed") && (
        <ContractDialog {...dialog} data={state} kind={update} saved={close} />
      )}
      {found && trip && state && update === "fee" && (
        <FeeDialog {...dialog} model={found.model} record={trip} data={state} fee={null} saved={close} />
      )}
    </LongDialog>
  );
}

import { CreationOperationFields } from "@renderer/creation/flow/rows/creation-operation-fields";
import { LongForm } from "@renderer/kit/long-form";
import { Notice } from "@renderer/kit/notice";
import { SelectField } from "@renderer/kit/select-field";
import { isOvertaken } from "@renderer/records/operations/operation-dialog";
import { Overtaken } from "@renderer/records/operations/operation-outcome";
import { operationOn, requestOperation } from "@renderer/records/operations/send-operation";
import { useBasis } from "@renderer/records/operations/use-basis";
import { SignInNotice } from "@renderer/records/sign-in-notice";
import { zolErrorText } from "@renderer/records/zol-error-message";
import { useCall } from "@renderer/util/use-call";
import { rowsFor } from "@shared/records/trip-creation";
import type { TripSetupState } from "@shared/records/trip-operation-state";
import type { ZolModel } from "@shared/records/zol-model";
import type { OperationInput, TripOperationState } from "@shared/records/zol-operations";
import type { ZolRecord } from "@shared/records/zol-record";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import {
  legTexts,
  removedLegs,
  routeRows,
  standingResolutions,
  WHOLE_TRIP,
  withNewerRoute,
} from "./route-edit";

export type TripWithSetup = TripOperationState & { setup: TripSetupState };

interface TripSetupEditorProps {
  workspaceId: string;
  model: ZolModel;
  /** The trip. */
  record: ZolRecord;
  /** The trip as it was when the editor opened. */
  state: TripWithSetup;
  close(): void;
  saved(): void;
}

/** Rewrites the route of a trip in one request. What others have changed in it meanwhile is taken in first. */
export function TripSetupEditor({ workspaceId, model, record, state, close, saved }: TripSetupEditorProps) {
  const { t } = useTranslation();
  const { values } = record;
  const { busy, error, call } = useCall();
  const [sent, setSent] = useState<OperationInput | null>(null);
  const {
    basis,
    renew,
    fields: rows,
    setFields: setRows,
  } = useBasis(workspaceId, state, {
    model,
    fieldsOf: ({ setup }) => routeRows(setup),
    textsOf: (_rows, { setup }) => legTexts(setup),
    merge: withNewerRoute,
  });
  const { setup } = basis;
  const [overtakenBy, setOvertakenBy] = useState<string[] | null>(null);
  const [resolutions, setResolutions] = useState<Record<string, string>>({});

  const removed = removedLegs(setup, rows);
  const standing = standingResolutions(resolutions, removed, rows);
  const tripValues = Object.fromEntries(
    ["client_id", "start_date", "end_date", "hourly_rate"].map((key) => [key, String(values[key] ?? "")]),
  );

  /** It carries the trip's hourly rate, too, which others may have changed since this page has read it. */
  async function newRequest(): Promise<OperationInput> {
    const trip = await oruDesktop.zol.record(workspaceId, record.reference);
    const { hourly_rate: rate } = trip.ok ? trip.value.record.values : values;
    return operationOn(basis, {
      requestId: crypto.randomUUID(),
      action: "edit-setup",
      values: () => ({
        mode: "route",
        setupRevision: setup.revision,
        rows,
        defaultRate: String(rate || ""),
        resolutions: standing,
      }),
    });
  }

  async function submit() {
    const reply = await call(async () => {
      const input = sent ?? (await newRequest());
      setSent(input);
      const answer = await requestOperation(workspaceId, input);
      setOvertakenBy(!answer.ok && isOvertaken(answer) ? await renew().catch(() => []) : null);
      const isSettled = answer.ok || answer.definitive || !(await isOpen(workspaceId, input));
      if (isSettled && !answer.ok) setSent(null);
      return answer;
    });
    if (reply?.ok) saved();
  }

  const isHeld = sent !== null && !busy;
  const isUnresolved = removed.some(({ reference }) => !standing[reference.recordId]);
  const refusal = isUnresolved ? "tripFlow.linkedLeg" : "workspaceOps.invalidValues";
  return (
    <LongForm
      title={t("tripFlow.editRoute")}
      line={t("tripFlow.editRouteHint")}
      onClose={close}
      submitLabel={t(isHeld ? "zolCreate.retry" : "workspaceOps.save")}
      onSubmit={submit}
      busy={busy}
      frozen={isHeld}
      outcome={
        error &&
        (overtakenBy ? (
          <Overtaken by={overtakenBy} />
        ) : (
          <SignInNotice workspaceId={workspaceId} error={error}>
            <Notice variant={isHeld ? "warn" : "bad"}>
              {t(error === "invalid" && !isHeld ? refusal : zolErrorText(error))}
            </Notice>
          </SignInNotice>
        ))
      }
    >
      <CreationOperationFields
        workspaceId={workspaceId}
        model={model}
        handler="trip-route"
        input={{ values: tripValues, operations: { route: rows } }}
        rows={rows}
        legs={rows}
        change={(next) => setRows(rowsFor("trip-route", next))}
      />
      {removed.map(({ reference: { recordId }, title }) => (
        <SelectField
          key={recordId}
          span="full"
          label={t("tripFlow.resolveLeg", { leg: title })}
          value={standing[recordId] ?? ""}
          options={[
            { value: "", label: t("tripFlow.requireUnlinked") },
            { value: WHOLE_TRIP, label: t("tripFlow.wholeTrip") },
            ...rows.map(({ key }, index) => ({
              value: key,
              label: t("tripFlow.legNumber", { number: index + 1 }),
            })),
          ]}
          onChange={(choice) => setResolutions({ ...resolutions, [recordId]: choice })}
        />
      ))}
    </LongForm>
  );
}

/**
 * Whether a request that failed may have been carried out all the same. It can then only be repeated as it was: another
 * one would add its legs again. The host has noted each that may have arrived.
 */
async function isOpen(workspaceId: string, { requestId }: OperationInput): Promise<boolean> {
  const pending = await oruDesktop.zol.pendingOperations(workspaceId);
  return !pending.ok || pending.value.some(({ input }) => input.requestId === requestId);
}

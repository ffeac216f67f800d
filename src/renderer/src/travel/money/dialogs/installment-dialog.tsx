/*
 * Edits the installments of one charge, as amounts or as percentages, and sends the whole schedule
 * as a "schedule-obligation" operation. useBasis holds the mode and rows together with the state
 * they are based on, and the charge is looked up in that same state. scheduleTotals checks the
 * rows against the charge and blocks saving until they are complete, and scheduleValues converts
 * them for sending. When a newer state arrives, merge combines its rows with those being edited.
 */
import { Button } from "@renderer/kit/button";
import { Checkbox } from "@renderer/kit/checkbox";
import { Field } from "@renderer/kit/field";
import { Fields } from "@renderer/kit/fields";
import { IconButton } from "@renderer/kit/icon-button";
import { onAdd } from "@renderer/kit/on-add";
import { Toolbar } from "@renderer/kit/toolbar";
import { OperationDialog } from "@renderer/records/operations/operation-dialog";
import { sendOperation } from "@renderer/records/operations/send-operation";
import { useBasis } from "@renderer/records/operations/use-basis";
import { editRows } from "@renderer/util/edit-rows";
import type { MoneyObligation } from "@shared/records/travel-operations";
import type { TravelOperationsState } from "@shared/records/zol-operations";
import {
  activeInstallments,
  type InstallmentDraft,
  type ScheduleMode,
  scheduleTotals,
  scheduleValues,
} from "@shared/travel/installment-schedule";
import { amountStep, minorText, sameRow } from "@shared/travel/travel-values";
import { Plus, Trash2 } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import type { MoneyDialogProps } from "./money-dialog-props";
import { newRow, type ScheduleRow, savedRows, withNewerRows } from "./schedule-rows";

interface InstallmentDialogProps extends MoneyDialogProps {
  obligation: MoneyObligation;
  refresh(): void;
}

interface Schedule {
  /**
   * Says how the amount in each row is to be read, so it travels with the rows. Switching it
   * empties the list, because a 50 typed as a percentage would otherwise turn into an amount of
   * 50.
   */
  mode: ScheduleMode;
  rows: ScheduleRow[];
}

/** Splits a charge into installments. */
export function InstallmentDialog({
  workspaceId,
  model,
  state,
  obligation,
  close,
  refresh,
}: InstallmentDialogProps) {
  const { t, i18n } = useTranslation();
  // Fixed when the dialog mounts, so a changed prop can't point the open dialog at another charge.
  // It serves only to find the charge again; the figures come from chargeIn.
  const [opened] = useState(obligation);
  // Takes the state as an argument because the charge is needed from more than one: the basis for
  // display and sending, and whichever state fieldsOf is filling the rows from.
  const chargeIn = ({ data }: TravelOperationsState) => sameRow(data.operations.money.obligations, opened);
  const {
    basis,
    renew,
    fields: { mode, rows },
    setFields,
  } = useBasis(workspaceId, state, {
    model,
    // Without typed fields, or with typed amounts, the rows come from the active installments
    // saved for the charge in the given state. The mode is then "amount", so a saved schedule
    // opens as amounts.
    fieldsOf(state, typed?: Schedule): Schedule {
      // Percentages are the user's own, and no amount goes among them.
      if (typed?.mode === "percentage") return typed;
      const { money_installment: installments } = state.data.operations.records;
      return { mode: "amount", rows: savedRows(activeInstallments(installments, chargeIn(state))) };
    },
    textsOf: ({ rows }) =>
      Object.fromEntries(rows.map(({ name, amount, due_date }) => [name, `${amount} · ${due_date}`])),
    // The mode stays as the user has it. withNewerRows needs all three lists, since only the
    // opened rows show whether a difference between the other two was made here or elsewhere.
    merge: (opened, { mode, rows }, newer) => ({ mode, rows: withNewerRows(opened.rows, rows, newer.rows) }),
  });
  // Read from the basis and not from the obligation prop, so the total in the hint, the
  // completeness check and the values sent all rest on the same state.
  const charge = chargeIn(basis);
  // The expected sum depends on the mode, so rows, mode and charge have to be passed together,
  // just as they are to scheduleValues.
  const { total, expected, isComplete } = scheduleTotals(rows, mode, charge);

  // Each change yields a complete list, which is stored with the unchanged mode. Rows are found by
  // their key, so editing a name or date doesn't affect which row is meant.
  const { edit, remove, add } = editRows(rows, (rows) => setFields({ mode, rows }));

  return (
    <OperationDialog
      workspaceId={workspaceId}
      title={t("travelOps.schedule")}
      hint={t("travelOps.scheduleHint", {
        total: minorText(charge.total_minor, charge.currency, i18n.language),
      })}
      invalidHint={t("workspaceOps.invalidValues")}
      blocked={!isComplete}
      save={(requestId) =>
        sendOperation(workspaceId, basis, {
          requestId,
          action: "schedule-obligation",
          // Built from the same rows, mode and charge that were checked for completeness, so what
          // is sent matches the totals on screen.
          values: () => scheduleValues(rows, mode, charge),
        })
      }
      renew={renew}
      onSaved={refresh}
      close={close}
    >
      <div data-span="full">
        <Checkbox
          label={t("travelOps.percentageSchedule")}
          checked={mode === "percentage"}
          onChange={(isPercentage) => setFields({ mode: isPercentage ? "percentage" : "amount", rows: [] })}
        />
      </div>
      {rows.map((row) => (
        <InstallmentRow
          key={row.key}
          row={row}
          step={mode === "percentage" ? "0.01" : amountStep(charge.currency)}
          onEdit={(changes) => edit(row.key, changes)}
          onRemove={() => remove(row.key)}
        />
      ))}
      <Toolbar>
        <Button size="short" icon={Plus} onClick={onAdd(() => add(newRow()))}>
          {t("travelOps.addInstallment")}
        </Button>
        <span className="small quiet" role="status">
          {t("travelOps.scheduleTotal", { total, expected })}
        </span>
      </Toolbar>
      <p className="small quiet">{t("travelOps.roundingHint")}</p>
    </OperationDialog>
  );
}

interface InstallmentRowProps {
  row: InstallmentDraft;
  /** The least that an amount can be, and differ by. */
  step: string;
  /**
   * Carries only the changed field. The parent ties it to the row's key, so the row component
   * needn't know its own position or identity.
   */
  onEdit(changes: Partial<InstallmentDraft>): void;
  onRemove(): void;
}

/**
 * Keeps no state, so the inputs show just what the parent's list holds. The step is also the
 * minimum: with a step of 0.01, as for percentages, 0.01 is a valid entry and 0 is not. An unnamed
 * row gets no aria-label instead of an empty one.
 */
function InstallmentRow({ row, step, onEdit, onRemove }: InstallmentRowProps) {
  const { t } = useTranslation();
  return (
    <Fields data-span="full" aria-label={row.name || undefined}>
      <Field
        label={t("travelOps.installment")}
        required
        value={row.name}
        onChange={({ target }) => onEdit({ name: target.value })}
      />
      <Field
        label={t("travelOps.amount")}
        span="short"
        type="number"
        min={step}
        step={step}
        required
        value={row.amount}
        onChange={({ target }) => onEdit({ amount: target.value })}
      />
      <Field
        label={t("travelOps.dueDate")}
        span="short"
        type="date"
        required
        value={row.due_date}
        onChange={({ target }) => onEdit({ due_date: target.value })}
        end={<IconButton icon={Trash2} label={t("travelOps.removeRow")} size="short" onClick={onRemove} />}
      />
    </Fields>
  );
}

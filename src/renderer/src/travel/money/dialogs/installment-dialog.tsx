import { Button } from "@renderer/kit/button";
import { Checkbox } from "@renderer/kit/checkbox";
import { Field } from "@renderer/kit/field";
import { Fields } from "@renderer/kit/fields";
import { IconButton } from "@renderer/kit/icon-button";
import { ignoreSecondClick } from "@renderer/kit/second-click";
import { Toolbar } from "@renderer/kit/toolbar";
import { OperationDialog } from "@renderer/records/operations/operation-dialog";
import { sendOperation } from "@renderer/records/operations/send-operation";
import { useBasis } from "@renderer/records/operations/use-basis";
import { editRows } from "@renderer/util/edit-rows";
import type { MoneyObligation } from "@shared/records/travel-operations";
import {
  activeInstallments,
  type InstallmentDraft,
  type ScheduleMode,
  scheduleTotals,
  scheduleValues,
} from "@shared/travel/installment-schedule";
import { amountStep, minorText } from "@shared/travel/travel-values";
import { Plus, Trash2 } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import type { MoneyDialogProps } from "./money-dialog-props";

interface InstallmentDialogProps extends MoneyDialogProps {
  obligation: MoneyObligation;
  refresh(): void;
}

interface Row extends InstallmentDraft {
  key: string;
}

const newRow = (installment: InstallmentDraft = { name: "", due_date: "", amount: "" }): Row => ({
  key: crypto.randomUUID(),
  ...installment,
});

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
  // What the service answers meanwhile belongs to the view behind.
  const [basis, renew] = useBasis(workspaceId, state, { model });
  const [opened] = useState(obligation);
  const charge = basis.data.operations.money.obligations.find(({ id }) => id === opened.id) ?? opened;
  const [mode, setMode] = useState<ScheduleMode>("amount");
  const [rows, setRows] = useState(() =>
    activeInstallments(state.data.operations.records.money_installment, charge).map(newRow),
  );
  const { total, expected, isComplete } = scheduleTotals(rows, mode, charge);

  const { edit, remove, add } = editRows(rows, setRows);

  return (
    <OperationDialog
      title={t("travelOps.schedule")}
      hint={t("travelOps.scheduleHint", {
        total: minorText(charge.total_minor, charge.currency, i18n.language),
      })}
      blocked={!isComplete}
      save={(requestId) =>
        sendOperation(workspaceId, basis, {
          requestId,
          action: "schedule-obligation",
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
          onChange={(isPercentage) => {
            setMode(isPercentage ? "percentage" : "amount");
            setRows([]);
          }}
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
        <Button size="short" icon={Plus} onClick={() => add(newRow())}>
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
  onEdit(changes: Partial<InstallmentDraft>): void;
  onRemove(): void;
}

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
        end={
          <IconButton
            icon={Trash2}
            label={t("travelOps.removeRow")}
            size="short"
            onClickCapture={ignoreSecondClick}
            onClick={onRemove}
          />
        }
      />
    </Fields>
  );
}

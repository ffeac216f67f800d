/*
 * Edits the installments of a fixed fee as rows of name, amount and due date. The rows come
 * straight from the fee prop, and editRows turns every edit, removal or addition into a complete
 * new list. That list passes through renumbered and goes up through onEdit, then returns as props.
 */
import { Button } from "@renderer/kit/button";
import { Field } from "@renderer/kit/field";
import { Fields } from "@renderer/kit/fields";
import { IconButton } from "@renderer/kit/icon-button";
import { onAdd } from "@renderer/kit/on-add";
import { Toolbar } from "@renderer/kit/toolbar";
import { editRows } from "@renderer/util/edit-rows";
import { type FeeRow, renumbered } from "@shared/records/trip-creation";
import { Plus, Trash2 } from "lucide-react";
import { useTranslation } from "react-i18next";
import { newPayment } from "./fee-form";

interface FeePaymentsProps {
  fee: FeeRow;
  currency: string;
  /** When it was to be paid before it was split. */
  due: string;
  onEdit(changes: Partial<FeeRow>): void;
}

/** In which parts a fixed fee is paid. */
export function FeePayments({ fee, currency, due: soleDue, onEdit }: FeePaymentsProps) {
  const { t } = useTranslation();
  // The same wording that newPayment gives a new row, so default names agree wherever they are
  // made.
  const nameOf = (number: number) => t("tripFlow.paymentNumber", { number });
  // renumbered receives the list both before and after the change, so fee.installments has to be
  // the one currently shown. For a fee of 300, the first payment added takes over 300 and the sole
  // due date. The second starts with both empty, because newPayment copies them only into an empty
  // list.
  const { edit, remove, add } = editRows(fee.installments, (next) =>
    onEdit({ installments: renumbered(fee.installments, next, nameOf) }),
  );
  return (
    <>
      {fee.installments.map(({ key, label, amount, due }) => (
        <Fields key={key} data-span="full" aria-label={label || undefined}>
          <Field
            aria-label={t("tripFlow.description")}
            required
            value={label}
            onChange={({ target }) => edit(key, { label: target.value })}
          />
          <Field
            aria-label={t("tripFlow.amount", { currency })}
            span="short"
            type="number"
            min="0"
            step="0.01"
            required
            value={amount}
            onChange={({ target }) => edit(key, { amount: target.value })}
          />
          <Field
            aria-label={t("commercial.due")}
            span="short"
            type="date"
            required
            value={due}
            onChange={({ target }) => edit(key, { due: target.value })}
            end={
              <IconButton
                icon={Trash2}
                label={t("commercial.removeInstallment")}
                size="short"
                onClick={() => remove(key)}
              />
            }
          />
        </Fields>
      ))}
      <Toolbar>
        <Button size="short" icon={Plus} onClick={onAdd(() => add(newPayment(t, fee, soleDue)))}>
          {t("commercial.addInstallment")}
        </Button>
      </Toolbar>
    </>
  );
}

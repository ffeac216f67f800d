/*
 * Edits the installments of one fixed fee and compares their sum with its amount. Edits of a
 * single part go through `editRows` and `renumbered` and reach the parent as a whole new
 * `installments` list. The split button skips that path and sends the result of
 * `equalInstallments` directly. The total at the end turns bad when the parts don't add up, but it
 * doesn't block any edit.
 */
import { Button } from "@renderer/kit/button";
import { cx } from "@renderer/kit/class-names";
import { Field } from "@renderer/kit/field";
import { Fields } from "@renderer/kit/fields";
import { IconButton } from "@renderer/kit/icon-button";
import { onAdd } from "@renderer/kit/on-add";
import { Toolbar } from "@renderer/kit/toolbar";
import { editRows } from "@renderer/util/edit-rows";
import { type FeeRow, MAX_INSTALLMENTS, moneyCents, renumbered } from "@shared/records/trip-creation";
import { formatMoney } from "@shared/util/money";
import { Plus, Trash2 } from "lucide-react";
import { useTranslation } from "react-i18next";
import { equalInstallments, newInstallment } from "./fee-drafts";
import { RowAmount, RowText } from "./row-fields";

interface FeeScheduleProps {
  fee: FeeRow;
  currency: string;
  /**
   * Changes the fee as a whole. It is renamed to `editFee` below, so that `edit` can stand for a
   * single installment.
   */
  edit(changes: Partial<FeeRow>): void;
}

/** When a fixed fee is collected, and in which parts. */
export function FeeSchedule({ fee, currency, edit: editFee }: FeeScheduleProps) {
  const { t, i18n } = useTranslation();
  const { installments } = fee;
  // Null when the amount can't be read. The total then says that it is unset and stays quiet,
  // since there is nothing to compare with.
  const cents = moneyCents(fee.amount);
  // Uses the same message as `newInstallment`, so the label of a new part matches the title of its
  // group.
  const nameOf = (number: number) => t("tripFlow.paymentNumber", { number });
  // `renumbered` gets the list before and after the edit along with the naming function, so each
  // add, edit and removal must pass through here for the labels to follow the positions.
  const { edit, remove, add } = editRows(installments, (next) =>
    editFee({ installments: renumbered(installments, next, nameOf) }),
  );
  // Worked out on each render because the button needs it twice: null disables it, and otherwise
  // this is the list that a click stores.
  const equal = equalInstallments(fee);
  const money = (amount: number) => formatMoney(amount / 100, currency, i18n.language);
  // Adds whole cents, so the comparison with the amount is exact: 3334 + 3333 + 3333 equals 10000,
  // while a sum of 9999 is marked as bad. A share that is empty or unreadable counts as 0.
  const planned = installments.reduce((sum, each) => sum + (moneyCents(each.amount) ?? 0), 0);

  return (
    <Fields data-span="full" aria-label={t("tripFlow.schedule")}>
      <p className="label m-0">{t("tripFlow.schedule")}</p>
      {installments.map(({ key, label, amount: share, due }, index) => (
        <Fields key={key} data-span="full" aria-label={nameOf(index + 1)}>
          <RowText
            label={nameOf(index + 1)}
            required
            value={label}
            onChange={(text) => edit(key, { label: text })}
          />
          <RowAmount
            label={t("tripFlow.amount", { currency })}
            span="short"
            required
            value={share}
            onChange={(text) => edit(key, { amount: text })}
          />
          <Field
            label={t("tripFlow.due")}
            starred
            required
            type="date"
            span="short"
            value={due}
            onChange={({ target }) => edit(key, { due: target.value })}
            end={
              <IconButton
                icon={Trash2}
                label={t("tripFlow.remove")}
                size="short"
                onClick={() => remove(key)}
              />
            }
          />
        </Fields>
      ))}
      <Toolbar>
        <Button
          size="short"
          icon={Plus}
          disabled={installments.length >= MAX_INSTALLMENTS}
          onClick={onAdd(() => add(newInstallment(t, installments.length + 1)))}
        >
          {t("tripFlow.addInstallment")}
        </Button>
        <Button size="short" disabled={!equal} onClick={() => equal && editFee({ installments: equal })}>
          {t("tripFlow.split")}
        </Button>
        <span className={cx("small", cents === null || planned === cents ? "quiet" : "bad")}>
          {t("tripFlow.scheduleTotal", {
            total: money(planned),
            amount: cents === null ? t("tripFlow.unset") : money(cents),
          })}
        </span>
      </Toolbar>
    </Fields>
  );
}

import type { GroceryItem } from "@morlex/planning";
import { Field } from "@renderer/kit/field";
import { focusBeside } from "@renderer/kit/focus-beside";
import { IconButton } from "@renderer/kit/icon-button";
import { Select } from "@renderer/kit/select";
import { X } from "lucide-react";
import { type MouseEvent, memo } from "react";
import { useTranslation } from "react-i18next";
import { editItem, type ItemEdit, removeItem } from "./draft-edits";
import { dollars, groupChoices, reasonLabel } from "./grocery-labels";
import type { GroceryPlan } from "./grocery-plan";
import { NumberField } from "./number-field";

const MAX_QUANTITY = 10_000;

interface GroceryItemRowProps {
  item: GroceryItem;
  canEdit: boolean;
  plan: GroceryPlan;
}

/** Only the row of a changed item is drawn again: a plan may have hundreds. */
export const GroceryItemRow = memo(function GroceryItemRow({ item, canEdit, plan }: GroceryItemRowProps) {
  const { t, i18n } = useTranslation();
  const { id, name, group, quantity, unit, priceCents, priceDate: date, pinned, stockUnknown } = item;
  const edit = (change: ItemEdit) => plan.edit(({ draft }) => editItem(draft, id, change));

  function remove(event: MouseEvent) {
    focusBeside(event);
    plan.edit(({ draft }) => removeItem(draft, id));
  }

  const notes = [
    reasonLabel(item.reason, t),
    pinned && t("groceries.keptChoice"),
    stockUnknown && t("groceries.stockUnknown"),
  ];
  return (
    <tr tabIndex={-1} className="-outline-offset-2">
      <th scope="row">
        <Field
          aria-label={t("groceries.itemName")}
          value={name}
          disabled={!canEdit}
          onChange={({ target }) => edit({ name: target.value })}
        />
        <span className="small">{notes.filter(Boolean).join(" · ")}</span>
        <span className="small">
          {priceCents === null
            ? t("groceries.unpriced")
            : t("groceries.historicalPrice", { amount: dollars(priceCents, i18n.language), date })}
        </span>
      </th>
      <td>
        <NumberField
          aria-label={t("groceries.quantityFor", { name })}
          data-unit={unit}
          value={quantity}
          max={MAX_QUANTITY}
          step={0.25}
          disabled={!canEdit}
          onChange={(value) => edit({ quantity: value })}
        />
      </td>
      <td>
        <Field
          aria-label={t("groceries.unitFor", { name })}
          value={unit}
          disabled={!canEdit}
          onChange={({ target }) => edit({ unit: target.value })}
        />
      </td>
      <td>
        <Select
          bare
          aria-label={t("groceries.groupFor", { name })}
          data-item={id}
          value={group}
          options={groupChoices(t)}
          disabled={!canEdit}
          onChange={(value) => edit({ group: value })}
        />
      </td>
      <td>
        <IconButton
          icon={X}
          size="short"
          label={t("groceries.removeFor", { name })}
          disabled={!canEdit}
          onClick={remove}
        />
      </td>
    </tr>
  );
});

import { catalog, classify, type GroceryState } from "@morlex/planning";
import { Button } from "@renderer/kit/button";
import { Field } from "@renderer/kit/field";
import { Select } from "@renderer/kit/select";
import { Toolbar } from "@renderer/kit/toolbar";
import { type FormEvent, memo, useId, useMemo, useRef } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { groupChoices } from "./grocery-labels";
import type { GroceryPlan } from "./grocery-plan";

interface AddItemProps {
  state: GroceryState;
  canEdit: boolean;
  plan: GroceryPlan;
}

/** Suggests what the household has bought before. */
export const AddItem = memo(function AddItem({ state, canEdit, plan }: AddItemProps) {
  const { t } = useTranslation();
  const listId = useId();
  const field = useRef<HTMLInputElement>(null);
  const added = useStore(plan.store, (typed) => typed.added);
  const { name, group } = added;
  const known = useMemo(() => [...new Set(catalog(state).map((entry) => entry.name))], [state]);

  function submit(event: FormEvent) {
    event.preventDefault();
    plan.addTyped();
    // The button has nothing more to add, and the next one is typed here.
    field.current?.focus();
  }

  return (
    <form onSubmit={submit}>
      <Toolbar>
        <Field
          ref={field}
          className="max-w-none!"
          aria-label={t("groceries.addItem")}
          placeholder={t("groceries.addItem")}
          list={listId}
          value={name}
          disabled={!canEdit}
          onChange={({ target }) =>
            plan.set({ added: { name: target.value, group: classify(target.value) } })
          }
        />
        <datalist id={listId}>
          {known.map((entry) => (
            <option key={entry} value={entry} />
          ))}
        </datalist>
        <Select
          aria-label={t("groceries.foodGroup")}
          value={group}
          options={groupChoices(t)}
          disabled={!canEdit}
          onChange={(value) => plan.set({ added: { ...added, group: value } })}
        />
        <Button type="submit" disabled={!canEdit || !name.trim()}>
          {t("groceries.add")}
        </Button>
      </Toolbar>
    </form>
  );
});

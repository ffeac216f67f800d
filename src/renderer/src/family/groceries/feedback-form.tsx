import { dateValid, localToday, weekStart } from "@morlex/planning";
import { Button } from "@renderer/kit/button";
import { Field, TextArea } from "@renderer/kit/field";
import { Fields } from "@renderer/kit/fields";
import { SelectField } from "@renderer/kit/select-field";
import { type FormEvent, useState } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { weekOf } from "./grocery-commands";
import { feedbackChoices } from "./grocery-labels";
import type { GroceryPlan } from "./grocery-plan";
import type { GroceryView } from "./week-view";

/** A remark on a week, or on an item of its accepted plan. Later suggestions take it into account. */
export function FeedbackForm({
  plan,
  view: { state, canEdit, isDirty },
}: {
  plan: GroceryPlan;
  view: GroceryView;
}) {
  const { t } = useTranslation();
  const selected = useStore(plan.store, (state) => state.selected);
  const thisWeek = weekStart(localToday());
  const isToCome = selected > thisWeek;
  const form = useStore(plan.store, ({ feedback }) => feedback);
  const { note, kind, week = isToCome ? thisWeek : selected } = form;
  const items = weekOf(state, week)?.versions.at(-1)?.draft.items ?? [];
  // Another week has other items.
  const itemId = items.some(({ id }) => id === form.itemId) ? form.itemId : "";
  const edit = (change: Partial<typeof form>) => plan.set({ feedback: { ...form, week, ...change } });

  function submit(event: FormEvent) {
    event.preventDefault();
    const about = kind && { kind, itemId };
    void plan.submit("feedback", { type: "feedback", week, note, ...about });
  }

  return (
    <form onSubmit={submit}>
      <Fields>
        <WeekField selected={week} disabled={isDirty} onSelect={(start) => edit({ week: start })} />
        <SelectField
          label={t("groceries.feedbackChoice")}
          value={kind}
          options={feedbackChoices(t)}
          onChange={(value) => edit({ kind: value, itemId: "" })}
        />
        {kind && (
          <SelectField
            label={t("groceries.feedbackItem")}
            required
            hint={items.length === 0 ? t("groceries.noAcceptedPlan") : undefined}
            value={itemId}
            options={[
              { value: "", label: t("groceries.selectAcceptedItem") },
              ...items.map(({ id, name }) => ({ value: id, label: name })),
            ]}
            onChange={(value) => edit({ itemId: value })}
          />
        )}
        <TextArea
          label={t("groceries.feedback")}
          span="full"
          rows={2}
          maxLength={2000}
          required={!kind}
          value={note}
          onChange={({ target }) => edit({ note: target.value })}
        />
        <div data-span="full">
          <Button type="submit" disabled={!canEdit || !(kind ? itemId : note.trim())}>
            {t("groceries.save")}
          </Button>
        </div>
      </Fields>
    </form>
  );
}

interface WeekFieldProps {
  selected: string;
  disabled: boolean;
  onSelect(start: string): void;
}

/** Any day selects its week. What is typed stays until the user leaves the field. */
function WeekField({ selected, disabled, onSelect }: WeekFieldProps) {
  const { t } = useTranslation();
  const [typed, setTyped] = useState<string | null>(null);

  function choose(day: string) {
    setTyped(day);
    if (dateValid(day)) onSelect(weekStart(day));
  }

  return (
    <Field
      type="date"
      label={t("groceries.week")}
      value={typed ?? selected}
      disabled={disabled}
      onChange={({ target }) => choose(target.value)}
      onBlur={() => setTyped(null)}
    />
  );
}

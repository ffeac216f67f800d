import { ChoiceCards } from "@renderer/kit/choice-cards";
import { Disclosure } from "@renderer/kit/disclosure";
import { Fact, Facts } from "@renderer/kit/facts";
import { Field, TextArea } from "@renderer/kit/field";
import { Notice } from "@renderer/kit/notice";
import type { TripOperationState } from "@shared/records/zol-operations";
import { useTranslation } from "react-i18next";
import { TripDateWarning } from "./arrangements/trip-date-warning";
import { tripItemIcon } from "./arrangements/trip-item-type-icon";
import { LegSelect } from "./leg-select";
import {
  type ItemKind,
  MAX_ITEM_NAME_LENGTH,
  MAX_ITEM_TEXT_LENGTH,
  type TripItemDraft,
} from "./trip-item-draft";

interface ItemTypesProps {
  kinds: ItemKind[];
  chosen: string;
  onChoose(kind: string): void;
}

export function ItemTypes({ kinds, chosen, onChoose }: ItemTypesProps) {
  const { t } = useTranslation();
  return (
    <ChoiceCards
      data-span="full"
      label={t("tripWizard.chooseType")}
      value={chosen}
      options={kinds.map(({ key, ...words }) => ({ value: key, icon: tripItemIcon(key), ...words }))}
      onChange={onChoose}
    />
  );
}

interface ItemDetailsProps {
  state: TripOperationState;
  item: TripItemDraft;
  onChange(patch: Partial<TripItemDraft>): void;
}

export function ItemDetails({ state, item, onChange }: ItemDetailsProps) {
  const { t } = useTranslation();
  const hasRoute = Boolean(state.observed.route?.length);
  const isStay = item.kind === "lodging";
  const notesLabel = t("tripLibrary.notes");
  return (
    <>
      <Field
        label={t("tripWizard.name")}
        span="full"
        required
        maxLength={MAX_ITEM_NAME_LENGTH}
        value={item.name}
        onChange={({ target }) => onChange({ name: target.value })}
      />
      {hasRoute && (
        <LegSelect state={state} value={item.legId} span="full" onChange={(legId) => onChange({ legId })} />
      )}
      <Field
        type="date"
        label={t(isStay ? "tripWizard.checkInDate" : "tripWizard.date")}
        value={item.date}
        onChange={({ target }) => onChange({ date: target.value })}
      />
      <Field
        type="time"
        label={t(isStay ? "tripOps.checkIn" : "tripOps.serviceTime")}
        value={item.time}
        onChange={({ target }) => onChange({ time: target.value })}
      />
      {isStay && (
        <Field
          type="date"
          min={item.date}
          label={t("tripLibrary.departure")}
          value={item.endDate}
          onChange={({ target }) => onChange({ endDate: target.value })}
        />
      )}
      <p data-span="full" className="small quiet">
        {t("tripWizard.scheduleHint")}
      </p>
      <div data-span="full" className="empty:hidden">
        <TripDateWarning date={item.date} departure={isStay ? item.endDate : null} dates={state.tripDates} />
      </div>
      <TextArea
        label={t("tripLibrary.description")}
        hint={t("tripLibrary.descriptionHint")}
        span="full"
        rows={3}
        maxLength={MAX_ITEM_TEXT_LENGTH}
        value={item.description}
        onChange={({ target }) => onChange({ description: target.value })}
      />
      <Disclosure title={notesLabel}>
        <TextArea
          aria-label={notesLabel}
          hint={t("tripLibrary.notesHint")}
          rows={3}
          maxLength={MAX_ITEM_TEXT_LENGTH}
          value={item.notes}
          onChange={({ target }) => onChange({ notes: target.value })}
        />
      </Disclosure>
    </>
  );
}

interface ItemReviewProps {
  item: TripItemDraft;
  kindLabel: string;
  legLabel?: string;
  /** What the draft will be once it is approved. */
  version: number;
}

export function ItemReview({ item, kindLabel, legLabel, version }: ItemReviewProps) {
  const { t } = useTranslation();
  const { name, kind, date, time, endDate, description, notes } = item;
  return (
    <>
      <div data-span="full" className="grid gap-3">
        <div>
          <h4 className="read strong wrap-anywhere">{name}</h4>
          <p className="quiet">{[kindLabel, legLabel].filter(Boolean).join(" · ")}</p>
        </div>
        <Facts>
          <Fact label={t("tripWizard.date")}>{date || t("tripFlow.unscheduledItems")}</Fact>
          <Fact label={t("tripOps.serviceTime")}>{time || t("tripOps.timeUnknown")}</Fact>
          {kind === "lodging" && endDate && <Fact label={t("tripLibrary.departure")}>{endDate}</Fact>}
        </Facts>
        {description && <p className="whitespace-pre-wrap wrap-anywhere">{description}</p>}
      </div>
      {notes && (
        <Disclosure title={t("tripLibrary.notes")}>
          <p className="whitespace-pre-wrap wrap-anywhere">{notes}</p>
        </Disclosure>
      )}
      {!(date && time) && <Notice>{t("tripWizard.unscheduledHint")}</Notice>}
      <p data-span="full" className="small quiet">
        {t("tripWizard.saveHint", { version })}
      </p>
    </>
  );
}

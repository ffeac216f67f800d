import { SelectField } from "@renderer/kit/select-field";
import type { TripOperationState } from "@shared/records/zol-operations";
import { useTranslation } from "react-i18next";

interface LegSelectProps {
  state: TripOperationState;
  /** The id of a leg; empty for the whole trip. */
  value: string;
  span?: "full";
  onChange(legId: string): void;
}

/** The part of the route that an item belongs to. */
export function LegSelect({ state, value, span, onChange }: LegSelectProps) {
  const { t } = useTranslation();
  const route = state.observed.route ?? [];
  // A journey often ends where it began, and proposals follow the order of the legs.
  const legs = route.map(({ id, label }, index) => {
    const isVisitedTwice = route.some((other) => other.id !== id && other.label === label);
    const number = isVisitedTwice && t("tripFlow.legNumber", { number: index + 1 });
    return { value: id, label: [number, label].filter(Boolean).join(" · ") };
  });
  return (
    <SelectField
      label={t("tripFlow.leg")}
      span={span}
      value={value}
      options={[{ value: "", label: t("tripFlow.wholeTrip") }, ...legs]}
      onChange={onChange}
    />
  );
}

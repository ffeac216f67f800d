import type { TFunction } from "i18next";
import type { DateRangeCopy } from "../pickers/date-range-field";

const shared = (t: TFunction) => ({
  apply: t("tripFlow.applyDates"),
  cancel: t("tripFlow.cancelDates"),
  previous: t("tripFlow.previousMonth"),
  next: t("tripFlow.nextMonth"),
  invalid: t("tripFlow.invalidDateRange"),
  unset: t("tripFlow.unsetDate"),
});

export const tripDateTexts = (t: TFunction): DateRangeCopy => ({
  ...shared(t),
  start: t("tripFlow.tripStart"),
  end: t("tripFlow.tripEnd"),
  clearStart: t("tripFlow.clearArrival"),
  clearEnd: t("tripFlow.clearTripEnd"),
});

export const legDateTexts = (t: TFunction): DateRangeCopy => ({
  ...shared(t),
  start: t("tripFlow.arrivalDate"),
  end: t("tripFlow.departureDate"),
  clearStart: t("tripFlow.clearArrival"),
  clearEnd: t("tripFlow.clearDeparture"),
});

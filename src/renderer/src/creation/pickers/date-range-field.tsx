/** Two days as "YYYY-MM-DD"; an empty text where one is not set. */
export interface DateRange {
  start: string;
  end: string;
}

export interface DateRangeCopy {
  /** The names of the two ends. */
  start: string;
  end: string;
  apply: string;
  cancel: string;
  clearStart: string;
  clearEnd: string;
  /** The names of the month buttons. */
  previous: string;
  next: string;
  /** Why the dates can't be applied as they are. */
  invalid: string;
  /** Stands for a day that is not set. */
  unset: string;
}

export interface DateRangeFieldProps {
  label: string;
  value: DateRange;
  /** Once for each Apply. */
  onChange(value: DateRange): void;
  copy: DateRangeCopy;
  locale: string;
  min?: string;
  max?: string;
  requiredStart?: boolean;
  /** What the caller finds wrong with the value. */
  error?: string | null;
}

export function DateRangeField(_props: DateRangeFieldProps) {
  return null;
}

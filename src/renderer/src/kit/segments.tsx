import type { Choice } from "./choice";
import { cx } from "./class-names";

interface SegmentsProps<Value extends string> {
  label: string;
  value: Value;
  options: readonly Choice<Value>[];
  onChange(value: Value): void;
  className?: string;
}

/** One of a few, all in sight: a filter or a mode. */
export function Segments<Value extends string>({
  label,
  value,
  options,
  onChange,
  className,
}: SegmentsProps<Value>) {
  return (
    <fieldset className={cx("segments", className)} aria-label={label}>
      {options.map((option) => (
        <button
          key={option.value}
          type="button"
          aria-pressed={option.value === value}
          disabled={option.disabled}
          onClick={() => onChange(option.value)}
        >
          {option.label}
        </button>
      ))}
    </fieldset>
  );
}

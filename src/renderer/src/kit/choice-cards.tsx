import type { LucideIcon } from "lucide-react";
import type { ComponentProps } from "react";
import { cx } from "./class-names";

interface ChoiceCardsProps<Value extends string> extends Omit<ComponentProps<"fieldset">, "onChange"> {
  label: string;
  /** Empty while nothing is chosen. */
  value: Value | "";
  options: readonly { value: Value; label: string; hint?: string; icon?: LucideIcon }[];
  onChange(value: Value): void;
}

/** One of a few that need a sentence each. */
export function ChoiceCards<Value extends string>({
  label,
  value,
  options,
  onChange,
  className,
  ...rest
}: ChoiceCardsProps<Value>) {
  return (
    <fieldset
      className={cx("grid grid-cols-[repeat(auto-fill,minmax(13rem,1fr))] gap-2", className)}
      aria-label={label}
      {...rest}
    >
      {options.map(({ icon: Icon, ...option }) => (
        <button
          key={option.value}
          type="button"
          className="card flex items-start gap-3 aria-pressed:outline-2 aria-pressed:outline-tone"
          aria-pressed={option.value === value}
          onClick={() => onChange(option.value)}
        >
          {Icon && <Icon className="icon mt-0.5 text-dim" />}
          <span className="grid min-w-0">
            <strong className="strong">{option.label}</strong>
            {option.hint && <span className="small quiet">{option.hint}</span>}
          </span>
        </button>
      ))}
    </fieldset>
  );
}

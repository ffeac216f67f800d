import { ChevronDown, type LucideIcon } from "lucide-react";
import type { ComponentProps } from "react";
import type { Choice } from "./choice";
import { cx } from "./class-names";

export interface SelectProps<Value extends string>
  extends Omit<ComponentProps<"select">, "value" | "onChange"> {
  value: Value;
  options: readonly Choice<Value>[];
  /** After the options, each under its heading. */
  groups?: readonly { label: string; options: readonly Choice<Value>[] }[];
  onChange(value: Value): void;
  /** No frame: for tool strips. */
  bare?: boolean;
  /** As high as the button beside it. */
  short?: boolean;
  icon?: LucideIcon;
}

/** The platform's own drop-down. Name it with `aria-label`, or take a `SelectField`. */
export function Select<Value extends string>({
  options,
  groups = [],
  onChange,
  bare,
  short,
  icon: Icon,
  className,
  ...rest
}: SelectProps<Value>) {
  function choose(value: string) {
    const chosen = [options, ...groups.map((group) => group.options)]
      .flat()
      .find((option) => option.value === value);
    if (chosen) onChange(chosen.value);
  }

  return (
    <span className={cx("select", bare && "bare", short && "short", Icon && "with-icon", className)}>
      {Icon && <Icon className="icon lead" />}
      <select onChange={(event) => choose(event.target.value)} {...rest}>
        <Options options={options} />
        {groups.map((group) => (
          <optgroup key={group.label} label={group.label}>
            <Options options={group.options} />
          </optgroup>
        ))}
      </select>
      <ChevronDown className="icon tiny" />
    </span>
  );
}

function Options({ options }: { options: readonly Choice[] }) {
  return options.map(({ value, label, disabled }) => (
    <option key={value} value={value} disabled={disabled}>
      {label}
    </option>
  ));
}

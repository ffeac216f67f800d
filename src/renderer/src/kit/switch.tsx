import type { ComponentProps } from "react";
import { cx } from "./class-names";

interface SwitchProps extends Omit<ComponentProps<"input">, "onChange"> {
  checked: boolean;
  onChange(checked: boolean): void;
}

/** On or off. Name it with `aria-label`, or put it inside a `<label>`. */
export function Switch({ checked, onChange, className, ...rest }: SwitchProps) {
  return (
    <input
      type="checkbox"
      role="switch"
      className={cx("toggle", className)}
      checked={checked}
      aria-checked={checked}
      onChange={(event) => onChange(event.target.checked)}
      {...rest}
    />
  );
}

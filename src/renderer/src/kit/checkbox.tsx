import type { ComponentProps, ReactNode } from "react";
import { cx } from "./class-names";
import "./checkbox.css";

interface CheckboxProps extends Omit<ComponentProps<"input">, "onChange" | "checked" | "ref"> {
  /** "radio", with a `name`, for one of several. */
  type?: "radio";
  /** "mixed" stands for a group of which some are chosen. */
  checked: boolean | "mixed";
  onChange(checked: boolean): void;
  /** Without it the box stands alone: name it with `aria-label`, or put it inside a `<label>`. */
  label?: ReactNode;
}

export function Checkbox({ checked, onChange, label, className, ...rest }: CheckboxProps) {
  const box = (
    <input
      type="checkbox"
      className={cx("tick", !label && className)}
      checked={checked === true}
      ref={(input) => {
        if (input) input.indeterminate = checked === "mixed";
      }}
      onChange={(event) => onChange(event.target.checked)}
      {...rest}
    />
  );
  if (!label) return box;
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the box is an input
    <label className={cx("checkbox", className)}>
      {box}
      <span className="min-w-0">{label}</span>
    </label>
  );
}

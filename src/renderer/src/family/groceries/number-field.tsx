import { Field } from "@renderer/kit/field";
import { type ComponentProps, useRef, useState } from "react";

interface NumberFieldProps extends Omit<ComponentProps<typeof Field>, "value" | "onChange" | "max"> {
  value: number;
  max: number;
  onChange(value: number): void;
}

/**
 * An emptied field counts as 0, and what is no number, such as "1/2", changes nothing. While the user types, it shows
 * their text, such as "1." or nothing.
 */
export function NumberField({ value, max, onChange, ...field }: NumberFieldProps) {
  const [typed, setTyped] = useState<string | null>(null);
  const former = useRef(value);

  function change(text: string) {
    setTyped(text);
    onChange(Math.min(max, Math.max(0, Number(text))));
  }

  return (
    <Field
      type="number"
      min={0}
      max={max}
      value={typed !== null && Number(typed) === value ? typed : value}
      onChange={({ target }) => change(target.value)}
      onFocus={() => {
        former.current = value;
      }}
      onBlur={({ target }) => {
        if (target.validity.badInput) onChange(former.current);
        setTyped(null);
      }}
      {...field}
    />
  );
}

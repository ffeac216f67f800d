import { Field } from "@renderer/kit/field";
import { type ComponentProps, useState } from "react";

interface NumberFieldProps extends Omit<ComponentProps<typeof Field>, "value" | "onChange" | "max"> {
  value: number;
  max: number;
  onChange(value: number): void;
}

/** An emptied field counts as 0. While the user types, it shows their text, such as "1." or nothing. */
export function NumberField({ value, max, onChange, ...field }: NumberFieldProps) {
  const [typed, setTyped] = useState<string | null>(null);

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
      onBlur={() => setTyped(null)}
      {...field}
    />
  );
}

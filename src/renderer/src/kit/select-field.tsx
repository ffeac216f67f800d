import { type CaptionProps, Labelled } from "./field";
import { Select, type SelectProps } from "./select";

/** A drop-down under its label: `<SelectField label="Mode" value={mode} options={MODES} onChange={setMode} />` */
export function SelectField<Value extends string>({
  label,
  starred,
  id,
  hint,
  error,
  span,
  className,
  ...select
}: CaptionProps & SelectProps<Value>) {
  return (
    <Labelled {...{ label, starred, id, hint, error, span, className }}>
      {(control) => <Select {...control} {...select} />}
    </Labelled>
  );
}

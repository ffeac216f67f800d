/** One entry of a select, of segments or of tabs. */
export interface Choice<Value extends string = string> {
  value: Value;
  label: string;
  disabled?: boolean;
}

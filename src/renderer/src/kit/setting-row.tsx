import { type ReactNode, useId } from "react";
import { cx } from "./class-names";
import { Switch } from "./switch";
import "./setting-row.css";

interface SettingText {
  label: string;
  hint?: ReactNode;
  className?: string;
}

/** What ties a control to the row's label and hint. */
interface Naming {
  "aria-labelledby": string;
  "aria-describedby": string | undefined;
}

function useSettingText(label: string, hint: ReactNode): [ReactNode, Naming] {
  const id = useId();
  const hintId = hint ? `${id}-hint` : undefined;
  const text = (
    <span>
      <span id={id} className="label">
        {label}
      </span>
      {hint && (
        <span id={hintId} className="hint">
          {hint}
        </span>
      )}
    </span>
  );
  return [text, { "aria-labelledby": id, "aria-describedby": hintId }];
}

interface SettingRowProps extends SettingText {
  /** The controls stand below and take the whole width. */
  stacked?: boolean;
  children: ReactNode | ((naming: Naming) => ReactNode);
}

/** `<SettingRow label="Language" hint="…">{(naming) => <Select {...naming} … />}</SettingRow>` */
export function SettingRow({ label, hint, stacked, className, children }: SettingRowProps) {
  const [text, naming] = useSettingText(label, hint);
  const controls = typeof children === "function" ? children(naming) : children;
  return (
    <div className={cx("setting", stacked && "stacked", className)}>
      {text}
      {stacked ? controls : <div className="control">{controls}</div>}
    </div>
  );
}

interface SwitchRowProps extends SettingText {
  checked: boolean;
  onChange(checked: boolean): void;
  disabled?: boolean;
}

/** A setting that is on or off; the whole row switches it. */
export function SwitchRow({ label, hint, className, ...state }: SwitchRowProps) {
  const [text, naming] = useSettingText(label, hint);
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the switch is an input
    <label className={cx("setting", className)}>
      {text}
      <Switch {...naming} {...state} />
    </label>
  );
}

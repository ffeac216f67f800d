import type { ComponentProps } from "react";
import { cx } from "./class-names";
import "./slider.css";

interface SliderProps extends Omit<ComponentProps<"input">, "onChange"> {
  value: number;
  min: number;
  max: number;
  onChange(value: number): void;
}

/** A number in a range, with its figure beside it. Put it in a `lineup` or a `SettingRow`. */
export function Slider({ value, onChange, className, ...input }: SliderProps) {
  return (
    <>
      <input
        type="range"
        className={cx("slider", className)}
        value={value}
        onChange={(event) => onChange(Number(event.target.value))}
        {...input}
      />
      <output className="figures" aria-hidden>
        {value}
      </output>
    </>
  );
}

import type { ComponentProps } from "react";
import { cx } from "./class-names";
import "./widgets.css";

/** Three columns of `Widget`s, one where the page is narrow; "roomy" goes to one sooner, "wide" soonest. */
export function Widgets({
  variant,
  className,
  ...rest
}: ComponentProps<"div"> & { variant?: "roomy" | "wide" | "two-up" }) {
  return <div className={cx("widgets", variant, className)} {...rest} />;
}

export interface WidgetProps extends ComponentProps<"section"> {
  /** Three, two or one of the columns. */
  span: "full" | "main" | "aside";
  /** Only a widget that opens something is a card. */
  card?: boolean;
}

export function Widget({ span, card, className, ...rest }: WidgetProps) {
  return <section className={cx(card && "card", className)} data-span={span} {...rest} />;
}

import type { ComponentProps } from "react";
import { cx } from "./class-names";
import "./fields.css";

/**
 * The layout of a form: two fields to a line, unless a field's `span` says otherwise. Heads, notices and
 * disclosures take a whole line. While it saves, `disabled` locks all of it and keeps what was typed.
 */
export function Fields({ className, ...rest }: ComponentProps<"fieldset">) {
  return <fieldset className={cx("fields", className)} {...rest} />;
}

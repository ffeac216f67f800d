import type { ComponentProps } from "react";
import { cx } from "./class-names";
import "./key-cap.css";

/** A field that looks like a key and records one: listen with `onKeyDown`. `unset` is for "no shortcut". */
export function KeyCap({ unset, className, ...input }: ComponentProps<"input"> & { unset?: boolean }) {
  return <input readOnly className={cx("key-cap", unset && "unset", className)} {...input} />;
}

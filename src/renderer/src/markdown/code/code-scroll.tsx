import { cx } from "@renderer/kit/class-names";
import { tabStopWhileScrollable } from "@renderer/util/element-measure";
import type { ComponentProps } from "react";
import styles from "./code.module.css";

/** Lines that don't wrap, but scroll sideways, by the keyboard too. */
export function CodeScroll({ className, ...rest }: ComponentProps<"pre">) {
  return <pre ref={tabStopWhileScrollable} className={cx(className, styles.codeScroll)} {...rest} />;
}

import { cx } from "@renderer/kit/class-names";
import { copyMarkedText, rememberMarkedCode } from "@renderer/util/clipboard";
import { tabStopWhileScrollable } from "@renderer/util/element-measure";
import type { ComponentProps } from "react";
import styles from "./code.module.css";

interface CodeScrollProps extends ComponentProps<"pre"> {
  /** It is copied as a text, not as code. */
  isText?: boolean;
}

/** Lines that don't wrap, but scroll sideways, by the keyboard too. */
export function CodeScroll({ className, isText, ...rest }: CodeScrollProps) {
  return (
    <pre
      ref={tabStopWhileScrollable}
      className={cx(className, styles.codeScroll)}
      onCopy={isText ? copyMarkedText : rememberMarkedCode}
      {...rest}
    />
  );
}

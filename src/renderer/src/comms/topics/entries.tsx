import { cx } from "@renderer/kit/class-names";
import type { ComponentProps } from "react";

/** A list of texts to read, parted by lines. */
export function Entries({ className, ...rest }: ComponentProps<"ul">) {
  return <ul className={cx("divide-y divide-border *:py-4 *:first:pt-0", className)} {...rest} />;
}

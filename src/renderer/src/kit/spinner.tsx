import { cx } from "./class-names";

interface SpinnerProps {
  tiny?: boolean;
  /** Needed only when no text beside it says what is going on. */
  label?: string;
  className?: string;
}

/** Takes the colour of the text around it. */
export function Spinner({ tiny, label, className }: SpinnerProps) {
  const naming = label ? { role: "img", "aria-label": label } : { "aria-hidden": true };
  return <span className={cx("spinner", tiny && "tiny", className)} {...naming} />;
}

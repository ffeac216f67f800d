import { cx } from "./class-names";

interface ProgressProps {
  label: string;
  /** Leave out while the end is unknown. */
  percent?: number;
  thin?: boolean;
  /** The work has ended: the bar is grey. */
  over?: boolean;
  className?: string;
}

export function Progress({ label, percent, thin, over, className }: ProgressProps) {
  const known = percent !== undefined;
  return (
    <div
      className={cx("progress", !known && "open", thin && "thin", over && "over", className)}
      role="progressbar"
      aria-label={label}
      aria-valuenow={percent}
    >
      <i style={known ? { width: `${percent}%` } : undefined} />
    </div>
  );
}

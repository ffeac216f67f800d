import { cx } from "./class-names";

interface ProgressProps {
  label: string;
  /** Leave out while the end is unknown. */
  percent?: number;
  className?: string;
}

export function Progress({ label, percent, className }: ProgressProps) {
  const known = percent !== undefined;
  return (
    <div
      className={cx("progress", !known && "open", className)}
      role="progressbar"
      aria-label={label}
      aria-valuenow={percent}
    >
      <i style={known ? { width: `${percent}%` } : undefined} />
    </div>
  );
}

import { cx } from "./class-names";

interface ProgressProps {
  label: string;
  /** Leave out while the end is unknown. */
  done?: number;
  total?: number;
  thin?: boolean;
  /** The work has ended: the bar is grey. */
  over?: boolean;
  className?: string;
}

export function Progress({ label, done, total = 100, thin, over, className }: ProgressProps) {
  const known = done !== undefined;
  return (
    <div
      className={cx("progress", !known && "open", thin && "thin", over && "over", className)}
      role="progressbar"
      aria-label={label}
      aria-valuenow={done}
      aria-valuemax={total}
    >
      <i style={known ? { width: `${(100 * done) / total}%` } : undefined} />
    </div>
  );
}

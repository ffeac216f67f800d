import { cx } from "./class-names";

interface MarkProps {
  /** Gives the size and the colour, such as "size-6 text-tone". */
  className?: string;
}

/** The paper boat: the application. */
export function BoatMark({ className }: MarkProps) {
  return (
    <svg className={cx("mark", className)} viewBox="0 0 24 24" fill="currentColor" aria-hidden="true">
      <path d="M12 2.6V12H6.6Z" opacity="0.32" />
      <path d="M12 2.6 17.4 12H12Z" opacity="0.6" />
      <path d="M1.2 12h21.6l-4.5 7.4a1.5 1.5 0 0 1-1.3.7H7a1.5 1.5 0 0 1-1.3-.7Z" />
    </svg>
  );
}

/** The gull: Sefa. */
export function GullMark({ className }: MarkProps) {
  return (
    <svg className={cx("mark", className)} viewBox="0 0 24 24" aria-hidden="true">
      <circle cx="12" cy="12" r="12" fill="currentColor" opacity="0.14" />
      <path
        d="M5 13.8c1.6-3.9 5.8-4.3 7 .2 1.2-4.5 5.4-4.1 7-.2"
        fill="none"
        stroke="currentColor"
        strokeWidth="1.9"
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </svg>
  );
}

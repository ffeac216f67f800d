import { type ComponentProps, createContext, type ReactNode, type RefObject, useContext } from "react";
import { cx } from "./class-names";
import "./head.css";

const HEADINGS = {
  page: { Heading: "h1", look: "greeting" },
  tab: { Heading: "h2", look: "title" },
  section: { Heading: "h2", look: undefined },
  group: { Heading: "h3", look: undefined },
} as const;

interface HeadProps {
  /** What it heads, which gives the size and the rank of its title. */
  of?: keyof typeof HEADINGS;
  /** Before the title: a `Monogram`. */
  lead?: ReactNode;
  /** A few quiet words above the title: whose it is. */
  eyebrow?: string;
  title: string;
  /** What the title stands for, where that is too long to show. */
  tooltip?: string;
  count?: number;
  /** Quiet words after the title. */
  note?: string;
  /** Under the title: a sentence, or a `Meta`. */
  line?: ReactNode;
  /** One of several like groups in a form. */
  ruled?: boolean;
  /** Lets the title have the focus when what had it is gone, or when a new step begins. */
  titleRef?: RefObject<HTMLHeadingElement | null>;
  className?: string;
  /** The actions, the main one last. Several go in a `Toolbar`, so that they wrap together. */
  children?: ReactNode;
}

/** The title of the screen around, which a head inside it doesn't repeat. */
export const ShownTitle = createContext<string | null>(null);

/** Heads a page, a record, a section or a widget. */
export function Head({
  of = "section",
  lead,
  eyebrow,
  title,
  tooltip,
  count,
  note,
  line,
  ruled,
  titleRef,
  className,
  children,
}: HeadProps) {
  const { Heading, look } = HEADINGS[of];
  const isRepeated = useContext(ShownTitle) === title;
  return (
    <header className={cx("head", ruled && "ruled", className)}>
      {lead}
      <div>
        {eyebrow && <p className="quiet">{eyebrow}</p>}
        <Heading
          ref={titleRef}
          tabIndex={titleRef && -1}
          className={cx(isRepeated ? "sr-only" : look, titleRef && "outline-none")}
          data-tooltip={tooltip}
        >
          {title}
          {count !== undefined && <span className="quiet"> {count}</span>}
          {note && <span className="quiet"> {note}</span>}
        </Heading>
        {line && typeof line === "string" ? (
          <p className={of === "page" ? "read soft" : "quiet"}>{line}</p>
        ) : (
          line
        )}
      </div>
      {children}
    </header>
  );
}

/** A line of short facts, each a `<span>`, a badge or a link. `small` is for where data came from, and when. */
export function Meta({ small, className, ...rest }: ComponentProps<"p"> & { small?: boolean }) {
  return <p className={cx("meta", small && "small", className)} {...rest} />;
}

/** The initials of the first two words of a name, which always stands beside them: screen readers skip them. */
export function Monogram({ large, name }: { large?: boolean; name: string }) {
  const words = name.trim().split(/\s+/).slice(0, 2);
  return (
    <span className={cx("monogram", large && "large")} aria-hidden>
      {words.map(([initial = ""]) => initial.toLocaleUpperCase())}
    </span>
  );
}

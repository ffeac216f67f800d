import { Sparkles, X } from "lucide-react";
import type { ComponentProps } from "react";
import { cx } from "./class-names";
import "./tag.css";

interface TagProps extends ComponentProps<"span"> {
  /** Not the user's own word: dashed, with a sparkle. */
  suggested?: boolean;
  remove?: { label: string; onRemove(): void };
}

/** A word that the user put on something. A state is a `Badge`. */
export function Tag({ suggested, remove, className, children, ...rest }: TagProps) {
  return (
    <span className={cx("tag", suggested && "suggested", !remove && "pr-2", className)} {...rest}>
      {suggested && <Sparkles className="icon tiny" />}
      <span className="cut leading-5">{children}</span>
      {remove && (
        <button
          type="button"
          aria-label={remove.label}
          data-tooltip={remove.label}
          onClick={() => remove.onRemove()}
        >
          <X className="icon tiny" />
        </button>
      )}
    </span>
  );
}

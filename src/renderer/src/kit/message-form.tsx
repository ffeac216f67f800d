import type { ComponentProps, KeyboardEvent, ReactNode, SyntheticEvent } from "react";
import { cx } from "./class-names";
import { isImeComposing } from "./ime-composing";
import { TextFull } from "./text-full";

interface MessageFormProps
  extends Pick<ComponentProps<"textarea">, "ref" | "placeholder" | "maxLength" | "disabled"> {
  label: string;
  value: string;
  onType(text: string): void;
  /** Whether Enter sends with the keys that are held; otherwise it begins a line. */
  sendsWith(event: KeyboardEvent): boolean;
  onSend(): void;
  className?: string;
  /** How high the field is, and how high it may grow. */
  fieldClassName: string;
  /** The buttons below the field, in a row. The one that sends is of the type "submit". */
  children: ReactNode;
}

/** A sheet to write to an agent in. */
export function MessageForm({
  label,
  onType,
  sendsWith,
  onSend,
  className,
  fieldClassName,
  children,
  ...field
}: MessageFormProps) {
  function send(event: SyntheticEvent) {
    event.preventDefault();
    onSend();
  }

  return (
    <form
      className={cx(
        "rounded-sheet border border-border-strong bg-raised p-2 shadow-mid transition-colors focus-within:border-focus",
        className,
      )}
      onSubmit={send}
    >
      <textarea
        {...field}
        className={cx("read scroll field-sizing-content block w-full p-2 outline-none", fieldClassName)}
        aria-label={label}
        onChange={(event) => onType(event.target.value)}
        onKeyDown={(event) => {
          if (event.key === "Enter" && sendsWith(event) && !isImeComposing(event)) send(event);
        }}
      />
      <TextFull value={field.value} maxLength={field.maxLength} className="px-2 pb-1" />
      <div className="flex items-center gap-1">{children}</div>
    </form>
  );
}

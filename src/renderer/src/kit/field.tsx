import { EARLIEST_DAY } from "@shared/util/calendar-day";
import type { LucideIcon } from "lucide-react";
import { type ComponentProps, type ReactNode, useId } from "react";
import { useTranslation } from "react-i18next";
import { cx } from "./class-names";
import { TextFull } from "./text-full";

export interface CaptionProps {
  /** Without a visible label, give the control an `aria-label`. */
  label?: string;
  /** A quiet star after the label, for what has to be filled in. */
  starred?: boolean;
  /** The control's, where others refer to it. */
  id?: string;
  hint?: string;
  /** Replaces the hint and marks the control as invalid. */
  error?: string | null;
  /** Inside `Fields`: a quarter of the line, or all of it. Otherwise it takes half. */
  span?: "short" | "full";
  /** Goes on the outermost element. */
  className?: string;
}

export interface ControlProps {
  id: string;
  "aria-describedby": string | undefined;
  "aria-invalid": true | undefined;
}

/** After the label of what has to be filled in. */
export const Star = () => (
  <span className="quiet" aria-hidden>
    {" *"}
  </span>
);

/** Label and hint around any control: `<Labelled label="Speed">{(control) => <Slider {...control} />}</Labelled>` */
export function Labelled({
  label,
  starred,
  id: givenId,
  hint,
  error,
  span,
  className,
  children,
}: CaptionProps & { children(control: ControlProps): ReactNode }) {
  const ownId = useId();
  const id = givenId ?? ownId;
  const note = error || hint;
  const noteId = note ? `${id}-note` : undefined;
  return (
    <div className={className} data-span={span}>
      {label && (
        <label className="label" htmlFor={id}>
          {label}
          {starred && <Star />}
        </label>
      )}
      {children({ id, "aria-describedby": noteId, "aria-invalid": error ? true : undefined })}
      {note && (
        <p id={noteId} className={cx("hint", error && "bad")} role={error ? "alert" : undefined}>
          {note}
        </p>
      )}
    </div>
  );
}

type FieldProps = CaptionProps &
  Omit<ComponentProps<"input">, "id"> & {
    icon?: LucideIcon;
    /** As high as the button beside it. */
    short?: boolean;
    /** Inside the frame, at the right: a short `IconButton` or a unit. */
    end?: ReactNode;
    /** For commands, patterns and keys. */
    code?: boolean;
    /** Nobody has typed what it says. Where a form opens on it, the first key replaces that. */
    madeUp?: boolean;
  };

/** Refuses "12/30/26", which the browser takes for the year 26. A `min` would do, but for the arrow keys: they begin there. */
function DayInput(input: ComponentProps<"input">) {
  const { t } = useTranslation();
  const { min, value } = input;
  const isTooEarly = !min && Boolean(value) && String(value) < EARLIEST_DAY;
  return (
    <input
      ref={(element) => element?.setCustomValidity(isTooEarly ? t("common.earliestYear") : "")}
      {...input}
    />
  );
}

/** One line of text: `<Field label="Name" value={name} onChange={…} error={problem} />` */
export function Field({
  label,
  starred,
  id,
  hint,
  error,
  span,
  className,
  icon: Icon,
  short,
  end,
  code,
  madeUp,
  ...input
}: FieldProps) {
  const Input = input.type === "date" || input.type === "datetime-local" ? DayInput : "input";
  return (
    <Labelled {...{ label, starred, id, hint, error, span, className }}>
      {(control) => (
        <>
          <div className={cx("field", short && "short", code && "code")}>
            {Icon && <Icon className="icon" />}
            <Input
              autoComplete="off"
              spellCheck={code ? false : undefined}
              data-made-up={madeUp || undefined}
              {...control}
              {...input}
            />
            {end}
          </div>
          <TextFull value={input.value} maxLength={input.maxLength} />
        </>
      )}
    </Labelled>
  );
}

type TextAreaProps = CaptionProps &
  Omit<ComponentProps<"textarea">, "id"> & { code?: boolean; resizable?: boolean };

export function TextArea({
  label,
  starred,
  id,
  hint,
  error,
  span,
  className,
  code,
  resizable,
  ...textarea
}: TextAreaProps) {
  return (
    <Labelled {...{ label, starred, id, hint, error, span, className }}>
      {(control) => (
        <>
          <textarea
            className={cx("field", code ? "code" : "read", resizable && "resize-y")}
            spellCheck={!code}
            {...control}
            {...textarea}
          />
          <TextFull value={textarea.value} maxLength={textarea.maxLength} />
        </>
      )}
    </Labelled>
  );
}

import { noteTypedForm } from "@renderer/util/open-forms";
import { type ReactNode, useEffect, useId, useLayoutEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { Button } from "./button";
import { CloseButton } from "./dialog";
import { Fields } from "./fields";
import { LongDialog, type LongDialogProps } from "./long-dialog";
import { DOUBLE_PRESS_MS, ignoreSecondEnter } from "./second-click";

interface LongFormProps
  extends Pick<
    LongDialogProps,
    "title" | "eyebrow" | "line" | "onClose" | "returnsFocus" | "above" | "className"
  > {
  closeLabel?: string;
  /** It comes back with what was typed before. */
  wasTyped?: boolean;
  /** `onClose` itself asks about what was typed. */
  asksOnClose?: boolean;
  submitLabel: string;
  /** The main button, or Enter in a field; never while `busy`, `locked` or `invalid`. */
  onSubmit(): void;
  /** Something runs that can't be called off: nothing can be changed, and nothing closes it. */
  busy?: boolean;
  /** It can only be read and closed. */
  locked?: boolean;
  /** What it holds can only be sent again as it is. */
  frozen?: boolean;
  /** The first field has the first focus; with "text", the first for words or an amount. */
  startsInField?: boolean | "text";
  invalid?: boolean;
  /** How the last try ended: a `Notice`, which stays in sight above the buttons. */
  outcome?: ReactNode;
  /** More controls at the foot. */
  actions?: ReactNode;
  children: ReactNode;
}

/** A modal form that may be longer than the window. Its children are laid out as in `Fields`. */
export function LongForm({
  closeLabel,
  wasTyped = false,
  asksOnClose = false,
  submitLabel,
  onSubmit,
  busy = false,
  locked = false,
  frozen = false,
  startsInField,
  invalid,
  outcome,
  actions,
  children,
  ...dialog
}: LongFormProps) {
  const { t } = useTranslation();
  const formId = useId();
  const submitRef = useRef<HTMLButtonElement>(null);
  const closeRef = useRef<HTMLButtonElement>(null);
  // A disabled control drops the focus, and keys would then act on the window behind.
  useLayoutEffect(() => {
    if (busy || frozen) submitRef.current?.focus();
    else if (locked) closeRef.current?.focus();
  }, [busy, locked, frozen]);

  // Such a form may open on a whole payment, which nobody has read before a second Enter would send it. A new record has
  // only its name, which the user has just typed elsewhere.
  const [unreadUntil, setUnreadUntil] = useState(() =>
    startsInField === "text" ? performance.now() + DOUBLE_PRESS_MS : 0,
  );
  /** When a key has sent what it holds, unless the user closes it without an answer. */
  const sentAt = useRef<number>(null);
  const [opener] = useState(() => document.activeElement);
  useEffect(
    () => () => {
      if (sentAt.current === null) return;
      // What has done its work is gone, and something beside it has the focus by now.
      ignoreSecondEnter(sentAt.current, opener?.isConnected ? opener : document.activeElement);
    },
    [opener],
  );
  function close() {
    sentAt.current = null;
    dialog.onClose();
  }

  const [isTyped, setTyped] = useState(wasTyped);
  useEffect(() => (isTyped ? noteTypedForm() : undefined), [isTyped]);

  return (
    <LongDialog
      {...dialog}
      onClose={close}
      firm
      unsaved={isTyped && !locked && !frozen && !asksOnClose}
      locked={busy}
      below={outcome}
      actions={
        <>
          <fieldset className="contents" disabled={busy || locked}>
            {actions}
          </fieldset>
          <CloseButton ref={closeRef} disabled={busy} onClose={close}>
            {closeLabel ?? t("common.close")}
          </CloseButton>
          <Button
            ref={submitRef}
            type="submit"
            form={formId}
            variant="primary"
            busy={busy}
            disabled={locked || invalid}
            data-autofocus={frozen || undefined}
            onClick={(event) => {
              // In a form of several steps, the second click of a double click would agree to one not seen yet.
              if (event.detail > 1) event.preventDefault();
              sentAt.current = event.detail === 0 ? event.timeStamp : null;
            }}
          >
            {submitLabel}
          </Button>
        </>
      }
    >
      <form
        id={formId}
        data-autofocus={(!frozen && startsInField) || undefined}
        onInput={() => {
          setTyped(true);
          setUnreadUntil(0);
        }}
        onKeyDown={(event) => {
          const isSending = event.key === "Enter" && event.target instanceof HTMLInputElement;
          if (isSending && performance.now() < unreadUntil) event.preventDefault();
        }}
        onSubmit={(event) => {
          event.preventDefault();
          // React would also tell a form around the place that shows the dialog.
          event.stopPropagation();
          if (!busy && !locked && !invalid) onSubmit();
        }}
      >
        <Fields disabled={busy || locked || frozen}>{children}</Fields>
      </form>
    </LongDialog>
  );
}

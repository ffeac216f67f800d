import { noteTypedForm } from "@renderer/util/open-forms";
import type { LucideIcon } from "lucide-react";
import { type ReactNode, useEffect, useId, useLayoutEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { Button } from "./button";
import { CloseButton, DialogHead, DialogOverlay, DialogSheet } from "./dialog";
import { Notice } from "./notice";
import "./form-dialog.css";

interface FormDialogProps {
  title: string;
  /** A quiet sentence under the title. */
  line?: string;
  /** Near the top, for a form whose height changes. */
  top?: boolean;
  /** 34, 42 or 52 rem wide. */
  size?: "medium" | "wide" | "widest";
  /** No blur, where the window behind is the preview. */
  clear?: boolean;
  /** A click on the backdrop does nothing, as in any form from the first change on. */
  firm?: boolean;
  /** The text that it holds would be lost: the user is asked before Escape, the cross or a quit closes it. */
  unsaved?: boolean;
  /** Cancel, Escape, the cross and the backdrop. */
  onClose(): void;
  closeLabel?: string;
  /** On the button beside the main one, for a dialog that leaves nothing to cancel. */
  dismissLabel?: string;
  submitLabel: string;
  submitIcon?: LucideIcon;
  /** What is missing, while `invalid`. */
  submitTooltip?: string;
  /** The main button, or Enter in a field; never while `busy` or `invalid`. */
  onSubmit(): void;
  busy?: boolean;
  /** While something runs that can't be called off: the fields are disabled, and nothing closes it. */
  locked?: boolean;
  invalid?: boolean;
  /** Why the last try failed. It stays in sight above the buttons, however long the form is. */
  failure?: string | null;
  /** More buttons, before Cancel. */
  actions?: ReactNode;
  children: ReactNode;
}

/** A modal form: its children stand one under the other. Mark the first focus with `data-autofocus`. */
export function FormDialog({
  title,
  line,
  top,
  size = "medium",
  clear,
  firm,
  unsaved,
  onClose,
  closeLabel,
  dismissLabel,
  submitLabel,
  submitIcon,
  submitTooltip,
  onSubmit,
  busy,
  locked,
  invalid,
  failure,
  actions,
  children,
}: FormDialogProps) {
  const { t } = useTranslation();
  const formId = useId();
  const submitRef = useRef<HTMLButtonElement>(null);
  const [isTyped, setTyped] = useState(false);
  // A disabled field drops the focus, and keys would then act on the window behind.
  useLayoutEffect(() => {
    if (locked) submitRef.current?.focus();
  }, [locked]);
  useEffect(() => (unsaved ? noteTypedForm() : undefined), [unsaved]);

  return (
    <DialogOverlay
      onDismiss={() => locked || onClose()}
      top={top}
      clear={clear}
      firm={firm || unsaved || isTyped}
      unsaved={unsaved && !locked}
    >
      <DialogSheet className={size}>
        <DialogHead title={title} onClose={onClose} closeLabel={closeLabel} locked={locked} />
        <form
          id={formId}
          className="body dialog-form"
          onInput={() => setTyped(true)}
          onSubmit={(event) => {
            event.preventDefault();
            if (!busy && !invalid) onSubmit();
          }}
        >
          {line && <p className="quiet -mt-3">{line}</p>}
          <fieldset className="contents" role="none" disabled={locked}>
            {children}
          </fieldset>
        </form>
        {failure && (
          <Notice variant="bad" className="mx-6 mt-3 max-h-32 flex-none overflow-auto">
            {failure}
          </Notice>
        )}
        <footer>
          {actions}
          {dismissLabel ? (
            <CloseButton disabled={locked} onClose={onClose}>
              {dismissLabel}
            </CloseButton>
          ) : (
            <Button disabled={locked} onClick={() => onClose()}>
              {t("common.cancel")}
            </Button>
          )}
          <Button
            ref={submitRef}
            type="submit"
            form={formId}
            variant="primary"
            icon={submitIcon}
            busy={busy}
            disabled={invalid}
            data-tooltip={submitTooltip}
          >
            {submitLabel}
          </Button>
        </footer>
      </DialogSheet>
    </DialogOverlay>
  );
}

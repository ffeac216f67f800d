import { type ReactNode, useId } from "react";
import { useTranslation } from "react-i18next";
import { Button } from "./button";
import { DialogHead, DialogOverlay, DialogSheet } from "./dialog";
import "./form-dialog.css";

interface FormDialogProps {
  title: string;
  /** 34, 42 or 52 rem wide. */
  size?: "medium" | "wide" | "widest";
  /** No blur, where the window behind is the preview. */
  clear?: boolean;
  /** Cancel, Escape, the cross and the backdrop. */
  onClose(): void;
  closeLabel?: string;
  submitLabel: string;
  /** What is missing, while `invalid`. */
  submitTooltip?: string;
  /** The main button, or Enter in a field; never while `busy` or `invalid`. */
  onSubmit(): void;
  busy?: boolean;
  invalid?: boolean;
  /** More buttons, before Cancel. */
  actions?: ReactNode;
  children: ReactNode;
}

/** A modal form: its children stand one under the other. Mark the first focus with `data-autofocus`. */
export function FormDialog({
  title,
  size = "medium",
  clear,
  onClose,
  closeLabel,
  submitLabel,
  submitTooltip,
  onSubmit,
  busy,
  invalid,
  actions,
  children,
}: FormDialogProps) {
  const { t } = useTranslation();
  const formId = useId();
  return (
    <DialogOverlay onDismiss={onClose} clear={clear}>
      <DialogSheet className={size}>
        <DialogHead title={title} onClose={onClose} closeLabel={closeLabel} />
        <form
          id={formId}
          className="body dialog-form"
          onSubmit={(event) => {
            event.preventDefault();
            if (!busy && !invalid) onSubmit();
          }}
        >
          {children}
        </form>
        <footer>
          {actions}
          <Button onClick={() => onClose()}>{t("common.cancel")}</Button>
          <Button
            type="submit"
            form={formId}
            variant="primary"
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

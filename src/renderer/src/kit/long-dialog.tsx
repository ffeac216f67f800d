import { type ReactNode, useId } from "react";
import { cx } from "./class-names";
import { DialogHead, DialogOverlay, DialogSheet } from "./dialog";
import "./long-dialog.css";

interface LongDialogProps {
  title: string;
  /** A sentence under the title. */
  line?: string;
  /** Escape, the cross and the backdrop. */
  onClose(): void;
  /** Stays under the head: `Steps`, a `Toolbar` or a `Notice`. */
  above?: ReactNode;
  /** Its child is a `ListDetail`, whose panes scroll by themselves. */
  large?: boolean;
  /** Quiet words at the left of the foot. */
  status?: string;
  /** The buttons at the foot, the main one last. It reaches a form in the body by its `form` attribute. */
  actions?: ReactNode;
  children: ReactNode;
}

/** Head and foot stay, the middle scrolls. Mark the first focus with `data-autofocus`. */
export function LongDialog({
  title,
  line,
  onClose,
  above,
  large,
  status,
  actions,
  children,
}: LongDialogProps) {
  const lineId = useId();
  return (
    <DialogOverlay onDismiss={onClose}>
      <DialogSheet className={cx("long", large && "large")} aria-describedby={line && lineId}>
        <DialogHead title={title} onClose={onClose} />
        {line && <p id={lineId}>{line}</p>}
        {above}
        {large ? children : <div className="body">{children}</div>}
        {(status || actions) && (
          <footer>
            <p className="quiet" role="status">
              {status}
            </p>
            {actions}
          </footer>
        )}
      </DialogSheet>
    </DialogOverlay>
  );
}

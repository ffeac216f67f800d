import { type ReactNode, useId } from "react";
import { cx } from "./class-names";
import { DialogHead, DialogOverlay, DialogSheet } from "./dialog";
import "./long-dialog.css";

export interface LongDialogProps {
  title: string;
  /** Quiet words above the title: the workspace it is about. */
  eyebrow?: string;
  /** A sentence under the title. */
  line?: string;
  /** Escape, the cross and the backdrop. */
  onClose(): void;
  closeLabel?: string;
  /** A click on the backdrop does nothing, so that a stray one costs no typed text. */
  firm?: boolean;
  /** The text that it holds would be lost: the user is asked before Escape or the cross closes it. */
  unsaved?: boolean;
  /** Nothing closes it. */
  locked?: boolean;
  /** False when the one who opens it gives the focus back. */
  returnsFocus?: boolean;
  /** Stays under the head: `Steps`, a `Toolbar` or a `Notice`. */
  above?: ReactNode;
  /** Its child is a `ListDetail`, whose panes scroll by themselves. */
  large?: boolean;
  /** Stays above the foot: a `Notice`. */
  below?: ReactNode;
  /** Quiet words at the left of the foot. */
  status?: ReactNode;
  /** The buttons at the foot, the main one last. It reaches a form in the body by its `form` attribute. */
  actions?: ReactNode;
  className?: string;
  children: ReactNode;
}

/** Head and foot stay, the middle scrolls. Mark the first focus with `data-autofocus`. */
export function LongDialog({
  title,
  eyebrow,
  line,
  onClose,
  closeLabel,
  firm,
  unsaved,
  locked,
  returnsFocus,
  above,
  large,
  below,
  status,
  actions,
  className,
  children,
}: LongDialogProps) {
  const lineId = useId();
  return (
    <DialogOverlay onDismiss={() => locked || onClose()} firm={firm} unsaved={unsaved && !locked}>
      <DialogSheet
        className={cx("long", large && "large", className)}
        aria-describedby={line && lineId}
        finalFocus={returnsFocus}
      >
        <DialogHead
          title={title}
          eyebrow={eyebrow}
          onClose={onClose}
          closeLabel={closeLabel}
          locked={locked}
        />
        {line && <p id={lineId}>{line}</p>}
        {above}
        {large ? children : <div className="body">{children}</div>}
        {below}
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

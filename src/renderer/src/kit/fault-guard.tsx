import { TriangleAlert } from "lucide-react";
import { type ReactNode, useState } from "react";
import { useTranslation } from "react-i18next";
import { Button } from "./button";
import { cx } from "./class-names";
import { DialogBox, DialogOverlay } from "./dialog";
import { EmptyState } from "./empty-state";
import { ErrorBoundary } from "./error-boundary";
import { IconButton } from "./icon-button";

interface FaultProps {
  /** What the failure stands in for: a "pane" unless it is a strip, a button in a row of buttons, or a dialog. */
  shape?: "pane" | "line" | "control" | "dialog";
  /** Offered beside Retry, for what the user could otherwise not put away. A dialog needs it. */
  onClose?(): void;
  className?: string;
}

interface FaultGuardProps extends FaultProps {
  /** What the children show, such as a file or a session: with another one they get a new chance by themselves. */
  resetKey?: unknown;
  children: ReactNode;
}

/** A fault in the children costs only their place, and the user can have them drawn again. Adds no element. */
export function FaultGuard({ resetKey, children, ...look }: FaultGuardProps) {
  const [attempt, setAttempt] = useState(0);
  const fault = <Fault {...look} retried={attempt > 0} onRetry={() => setAttempt(attempt + 1)} />;
  return (
    <ErrorBoundary key={attempt} resetKey={resetKey} fallback={fault}>
      {children}
    </ErrorBoundary>
  );
}

function Fault({
  shape = "pane",
  onClose,
  className,
  retried,
  onRetry,
}: FaultProps & { retried: boolean; onRetry(): void }) {
  const { t } = useTranslation();
  const text = t("app.errorBoundary.fallback");
  if (shape === "control") {
    const label = `${text}. ${t("common.retry")}`;
    return <IconButton icon={TriangleAlert} size="short" label={label} onClick={onRetry} />;
  }

  const close = () => onClose?.();
  const actions = (
    <>
      {onClose && <Button onClick={close}>{t("common.close")}</Button>}
      {/* Older browsers never ask again for a script that failed once, and a new build renames them all. */}
      {retried && <Button onClick={() => location.reload()}>{t("menu.reload")}</Button>}
      <Button onClick={onRetry}>{t("common.retry")}</Button>
    </>
  );
  if (shape === "dialog")
    return (
      <DialogOverlay onDismiss={close}>
        <DialogBox role="alertdialog" prompt={text} onCancel={close} actions={actions} />
      </DialogOverlay>
    );
  if (shape === "line")
    return (
      <div role="alert" className={cx("flex flex-none flex-wrap items-center gap-2 p-2", className)}>
        <TriangleAlert className="size-4 flex-none" />
        <span className="mr-auto">{text}</span>
        {actions}
      </div>
    );
  const buttons = <div className="flex flex-wrap justify-center gap-2">{actions}</div>;
  return (
    <div role="alert" className={cx("grid place-content-center", className ?? "flex-1")}>
      <EmptyState icon={TriangleAlert} title={text} action={buttons} />
    </div>
  );
}

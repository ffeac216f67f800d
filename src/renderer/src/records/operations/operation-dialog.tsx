import { Button } from "@renderer/kit/button";
import { useFocusAfterDialog } from "@renderer/kit/dialog-focus";
import { LongForm } from "@renderer/kit/long-form";
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { useCall } from "@renderer/util/use-call";
import type { ZolResult } from "@shared/records/zol-result";
import { type ReactNode, type RefObject, useState } from "react";
import { useTranslation } from "react-i18next";
import { OperationOutcome } from "./operation-outcome";

/** The service has refused the request for what it says, so the user can change that and send it anew. */
export const isCorrectable = ({ error, definitive }: { error: string; definitive: boolean }) =>
  definitive && error === "invalid";

const currentTarget = () => useContentNavigation.getState().target;

interface OperationDialogProps<Value> {
  title: string;
  hint?: string;
  /** Sends the request under exactly this id. It may also refuse by itself, without sending anything. */
  save(requestId: string): Promise<ZolResult<Value>>;
  /** The main button; "Save changes" unless given. */
  label?: string;
  /** While something is missing that only the user can add. */
  blocked?: boolean;
  /** Goes before `close`. */
  onSaved?(value: Value): void;
  close(): void;
  closeLabel?: string;
  /** Has the focus afterwards, if what had it before is gone. */
  returnFocusRef?: RefObject<HTMLElement | null>;
  /** Said in place of the general words when the request clashes with another, or is refused as invalid. */
  conflictHint?: string;
  invalidHint?: string;
  /** Given on every step of a wizard but the last, where the main button goes on and sends nothing. */
  onNext?(): void;
  onBack?(): void;
  /** One more control at the foot. */
  footerAction?: ReactNode;
  className?: string;
  children?: ReactNode;
}

/**
 * The form of every change to hosted records. What the user means to do once has one request id. After a failure that
 * leaves open whether it was saved, the dialog can only be closed: `OperationsRecovery` then repeats the very same
 * request. Keep the dialog mounted, and what it was opened on, whatever a read tells meanwhile.
 */
export function OperationDialog<Value>({
  title,
  hint,
  save,
  label,
  blocked,
  onSaved,
  close,
  closeLabel,
  returnFocusRef,
  conflictHint,
  invalidHint,
  onNext,
  onBack,
  footerAction,
  className,
  children,
}: OperationDialogProps<Value>) {
  const { t } = useTranslation();
  const [requestId, setRequestId] = useState<string>(() => crypto.randomUUID());
  const [origin] = useState(currentTarget);
  const { busy, error, call } = useCall();
  const [locked, setLocked] = useState(false);
  // Another place that the user went to meanwhile has the focus itself.
  useFocusAfterDialog(() => currentTarget() === origin, returnFocusRef);

  async function submit() {
    if (onNext) return onNext();
    const reply = await call(async () => save(requestId));
    if (!reply) return;
    if (!reply.ok) {
      if (isCorrectable(reply)) setRequestId(crypto.randomUUID());
      else setLocked(true);
    } else if (currentTarget() === origin) {
      onSaved?.(reply.value);
      close();
    }
  }

  return (
    <LongForm
      title={title}
      line={hint}
      className={className}
      returnsFocus={false}
      onClose={close}
      closeLabel={closeLabel}
      submitLabel={busy ? t("workspaceOps.saving") : (label ?? t("workspaceOps.save"))}
      onSubmit={submit}
      busy={busy}
      locked={locked}
      invalid={blocked}
      outcome={
        error && (
          <OperationOutcome
            error={error}
            locked={locked}
            conflictHint={conflictHint}
            invalidHint={invalidHint}
          />
        )
      }
      actions={
        <>
          {footerAction}
          {onBack && <Button onClick={onBack}>{t("zol.previous")}</Button>}
        </>
      }
    >
      {children}
    </LongForm>
  );
}

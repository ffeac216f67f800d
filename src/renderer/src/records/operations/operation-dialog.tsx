import { Button } from "@renderer/kit/button";
import { useFocusAfterDialog } from "@renderer/kit/dialog-focus";
import { LongForm } from "@renderer/kit/long-form";
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { useCall } from "@renderer/util/use-call";
import type { ZolResult } from "@shared/records/zol-result";
import { type ReactNode, type RefObject, useEffectEvent, useLayoutEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { OperationOutcome } from "./operation-outcome";
import { NOTHING_TO_CHECK, type Renew } from "./use-basis";

/** The service has refused the request for what it says, so the user can change that and send it anew. */
export const isCorrectable = ({ error, definitive }: { error: string; definitive: boolean }) =>
  definitive && error === "invalid";

/** Somebody else's change came first, to the record or to the model, and nothing was saved. */
export const isOvertaken = ({ error, definitive }: { error: string; definitive: boolean }) =>
  definitive && ["conflict", "model-changed"].includes(error);

const currentTarget = () => useContentNavigation.getState().target;

interface OperationDialogProps<Value> {
  workspaceId: string;
  title: string;
  hint?: string;
  /** Sends the request under exactly this id. It may also refuse by itself, without sending anything. */
  save(requestId: string): Promise<ZolResult<Value>>;
  /** Lets what was typed be saved on top of a change that came first; without it, that ends the dialog. */
  renew?: Renew;
  /** The main button; "Save changes" unless given. */
  label?: string;
  /** While something is missing that only the user can add. */
  blocked?: boolean;
  /** Goes before `close`. */
  onSaved?(value: Value): void;
  close(): void;
  closeLabel?: string;
  /** It comes back with what was typed before. */
  wasTyped?: boolean;
  /** `close` itself asks about what was typed. */
  asksOnClose?: boolean;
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

/** How an ended dialog ended: `repeat` sends the very same request again, where nobody knows whether it was saved. */
interface Ending<Value> {
  repeat?: () => Promise<ZolResult<Value>>;
}

/**
 * The form of every change to hosted records. What the user means to do once has one request id. After a failure that
 * leaves open whether it was saved, the dialog can only repeat the very same request, as `OperationsRecovery` does once
 * it is closed. Keep the dialog mounted, and what it was opened on, whatever a read tells meanwhile.
 */
export function OperationDialog<Value>({
  workspaceId,
  title,
  hint,
  save,
  renew,
  label,
  blocked,
  onSaved,
  close,
  closeLabel,
  wasTyped,
  asksOnClose,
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
  const [ending, setEnding] = useState<Ending<Value> | null>(null);
  /** What somebody else has changed, once the form stands on that. */
  const [overtakenBy, setOvertakenBy] = useState<string[] | null>(null);
  /** Somebody else has changed something since it was opened, which may be the very thing that it is for. */
  const [mayBeDone, setMayBeDone] = useState(false);
  /** Nothing that the user could check has changed, so the form goes out once more by itself. */
  const [sendsAgain, setSendsAgain] = useState(false);
  // Another place that the user went to meanwhile has the focus itself.
  useFocusAfterDialog(() => currentTarget() === origin, returnFocusRef);

  async function send(attempt: () => Promise<ZolResult<Value>>, mayGoAgain = false) {
    let changes: string[] | null = null;
    const reply = await call(async () => {
      const answer = await attempt();
      if (renew && !answer.ok && isOvertaken(answer)) changes = await renew().catch(() => []);
      return answer;
    });
    if (!reply) return;
    setOvertakenBy(changes);
    if (changes && changes !== NOTHING_TO_CHECK) setMayBeDone(true);
    setSendsAgain(mayGoAgain && changes === NOTHING_TO_CHECK);
    // Also where nothing has changed: the service had another reason, which may pass, and all that was typed would go.
    const isEditable = reply.ok || isCorrectable(reply) || (renew !== undefined && isOvertaken(reply));
    setEnding(isEditable ? null : reply.definitive ? {} : { repeat: attempt });
    if (!reply.ok) {
      if (isEditable) setRequestId(crypto.randomUUID());
    } else if (currentTarget() === origin) {
      onSaved?.(reply.value);
      close();
    }
  }

  // What is sent now is also what would be repeated, whatever the form is given meanwhile.
  const submit = (mayGoAgain: boolean) => void send(async () => save(requestId), mayGoAgain);
  // Only once drawn does the form stand on the newer revision. Before it is seen, it is busy again.
  const submitAgain = useEffectEvent(() => submit(false));
  useLayoutEffect(() => {
    if (sendsAgain) submitAgain();
  }, [sendsAgain]);

  const repeat = ending?.repeat;
  /** Once the user is let in, or in again, the main button goes on with it. */
  const isShutOut = error === "access-denied" && repeat !== undefined;
  return (
    <LongForm
      title={title}
      line={hint}
      className={className}
      returnsFocus={false}
      startsInField="text"
      onClose={close}
      closeLabel={closeLabel}
      wasTyped={wasTyped}
      asksOnClose={asksOnClose}
      submitLabel={busy ? t("workspaceOps.saving") : (label ?? t("workspaceOps.save"))}
      onSubmit={() => {
        if (isShutOut) void send(repeat);
        else if (onNext) onNext();
        else submit(true);
      }}
      busy={busy}
      locked={ending !== null && !isShutOut}
      frozen={isShutOut}
      invalid={blocked}
      outcome={
        error && (
          <OperationOutcome
            workspaceId={workspaceId}
            error={error}
            overtakenBy={overtakenBy}
            locked={ending !== null}
            onRepeat={repeat && (() => void send(repeat))}
            conflictHint={conflictHint}
            invalidHint={
              mayBeDone
                ? `${t("workspaceOps.mayBeDone")} ${invalidHint ?? conflictHint ?? t("workspaceOps.invalidValues")}`
                : invalidHint
            }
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

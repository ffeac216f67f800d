import { Button } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import { Toolbar } from "@renderer/kit/toolbar";
import { useCall } from "@renderer/util/use-call";
import { type ZolReference, zolIdentity } from "@shared/content/workspace-references";
import type { PendingOperation } from "@shared/records/pending-writes";
import type { ZolResult } from "@shared/records/zol-result";
import { useTranslation } from "react-i18next";
import { useFreshZolRead } from "../use-zol-read";
import { ZolErrorMessage } from "../zol-error-message";
import { enteredAgain } from "./enter-again";
import { RefusedRequest } from "./refused-request";
import { requestName } from "./request-name";
import { requestOperation } from "./send-operation";
import { type SetAside, useSetAside } from "./set-aside";

interface OperationsRecoveryProps {
  workspaceId: string;
  /** Only the changes to this record; otherwise those of the whole workspace. */
  reference?: ZolReference;
}

/**
 * Offers to repeat the requests of which nobody knows whether they were saved. One that the service then refuses stays
 * in sight with what was typed, until it is entered again or put away.
 */
export function OperationsRecovery({ workspaceId, reference }: OperationsRecoveryProps) {
  const { t, i18n } = useTranslation();
  const { busy, error, call } = useCall();
  const { value, refresh } = useFreshZolRead(workspaceId, "pending-operations", () =>
    oruDesktop.zol.pendingOperations(workspaceId),
  );
  const { list, has, put, remove } = useSetAside(workspaceId);
  const identity = reference && zolIdentity(reference);
  const isShown = ({ input }: PendingOperation) =>
    !identity || (input.reference && zolIdentity(input.reference) === identity);
  const pending = value ?? [];
  const isPending = ({ input }: SetAside) => pending.some((open) => open.input.requestId === input.requestId);
  const aside = list.filter((request) => isShown(request) && !isPending(request));
  const open = [...pending.filter(isShown), ...aside.filter((request) => !request.error)];
  const refused = aside.filter((request) => request.error);
  if (open.length + refused.length === 0) return null;

  async function settle({ kind, input }: PendingOperation): Promise<ZolResult<unknown>> {
    const request = { kind, input } as PendingOperation;
    const reply = await send(workspaceId, request);
    if (reply.ok) remove(input.requestId);
    else if (reply.definitive) put(input.requestId, { ...request, error: reply.error });
    await refresh();
    return reply;
  }

  async function enterAgain(request: SetAside): Promise<ZolResult<unknown>> {
    const next = await enteredAgain(workspaceId, request);
    // Meanwhile it may have been entered again, or put away, in another view or before this one was left.
    if (!next.ok || !has(request.input.requestId)) return next;
    // Before it goes out: should its answer be lost, this very request is the one to repeat.
    put(request.input.requestId, next.value);
    return settle(next.value);
  }

  const putAway = ({ input }: PendingOperation) => (
    <Button size="short" disabled={busy} onClick={() => remove(input.requestId)}>
      {t("workspaceOps.putAway")}
    </Button>
  );

  return (
    <div className="grid gap-2">
      {open.length > 0 && (
        <Notice variant="warn" slim>
          {t("workspaceOps.pendingHint")}
        </Notice>
      )}
      {open.map((request) => (
        <Notice
          key={request.input.requestId}
          variant="plain"
          slim
          action={
            <Toolbar>
              <Button size="short" busy={busy} onClick={() => call(() => settle(request))}>
                {t("workspaceOps.resume")}
              </Button>
              {/* The host doesn't hold this one: it may refuse to send it, every time. */}
              {!pending.includes(request) && putAway(request)}
            </Toolbar>
          }
        >
          {requestName(request, t, i18n.language)}
        </Notice>
      ))}
      {refused.map((request) => (
        <RefusedRequest
          key={request.input.requestId}
          workspaceId={workspaceId}
          request={request}
          busy={busy}
          onEnterAgain={() => call(() => enterAgain(request))}
          putAway={putAway(request)}
        />
      ))}
      {error && !refused.some((request) => request.error === error) && <ZolErrorMessage error={error} />}
    </div>
  );
}

/** The stored input goes out as it is, so that the service knows it again. */
function send(workspaceId: string, { kind, input }: PendingOperation): Promise<ZolResult<unknown>> {
  return kind === "edit" ? oruDesktop.zol.edit(workspaceId, input) : requestOperation(workspaceId, input);
}

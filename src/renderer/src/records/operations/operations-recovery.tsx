import { Button } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import { useCall } from "@renderer/util/use-call";
import { type ZolReference, zolIdentity } from "@shared/content/workspace-references";
import type { PendingOperation } from "@shared/records/pending-writes";
import type { ZolResult } from "@shared/records/zol-result";
import { useTranslation } from "react-i18next";
import { useFreshZolRead } from "../use-zol-read";
import { ZolErrorMessage } from "../zol-error-message";

interface OperationsRecoveryProps {
  workspaceId: string;
  /** Only the changes to this record; otherwise those of the whole workspace. */
  reference?: ZolReference;
}

/** Offers to repeat the requests of which nobody knows whether they were saved. */
export function OperationsRecovery({ workspaceId, reference }: OperationsRecoveryProps) {
  const { t } = useTranslation();
  const { busy, error, call } = useCall();
  const { value, refresh } = useFreshZolRead(workspaceId, "pending-operations", () =>
    oruDesktop.zol.pendingOperations(workspaceId),
  );
  const identity = reference && zolIdentity(reference);
  const pending = (value ?? []).filter(
    ({ input }) => !identity || (input.reference && zolIdentity(input.reference) === identity),
  );
  if (pending.length === 0) return null;

  const resume = (operation: PendingOperation) =>
    call(async () => {
      const reply = await send(workspaceId, operation);
      await refresh();
      return reply;
    });

  return (
    <div className="grid gap-2">
      <Notice
        variant="warn"
        slim
        action={
          <div className="grid gap-1">
            {pending.map((operation) => (
              <Button
                key={operation.input.requestId}
                size="short"
                busy={busy}
                onClick={() => resume(operation)}
              >
                {t("workspaceOps.resume")}
              </Button>
            ))}
          </div>
        }
      >
        {t("workspaceOps.pendingHint")}
      </Notice>
      {error && <ZolErrorMessage error={error} />}
    </div>
  );
}

/** The stored input goes out as it is, so that the service knows it again. */
function send(workspaceId: string, { kind, input }: PendingOperation): Promise<ZolResult<unknown>> {
  return kind === "edit"
    ? oruDesktop.zol.edit(workspaceId, input)
    : oruDesktop.zol.operation(workspaceId, input);
}

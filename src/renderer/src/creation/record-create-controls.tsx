import { Button } from "@renderer/kit/button";
import { isInDialog } from "@renderer/kit/dialog-focus";
import { dialogOnDemand } from "@renderer/kit/on-demand";
import { Toolbar } from "@renderer/kit/toolbar";
import { own } from "@renderer/records/display-value";
import type { PendingCreation } from "@shared/records/pending-writes";
import { Plus } from "lucide-react";
import { type MouseEvent, useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import type { ZolCreateControlsProps } from "./flow/zol-create-controls";
import { type Creation, useOpenCreation } from "./open-creation";

const ZolCreateDialog = dialogOnDemand(async () => (await import("./record-create-dialog")).ZolCreateDialog);

/** Creates a record in one dialog, for an entity without a creation flow, and resumes what was begun. */
export function RecordCreateControls({ label, compact, ...creation }: ZolCreateControlsProps) {
  const { t } = useTranslation();
  const { entity } = creation;
  /** A dialog above another one has to stand inside it. */
  const [nested, setNested] = useState<Creation | null>(null);
  const size = compact ? "short" : undefined;
  const pending = usePendingCreations(creation, nested !== null);

  function open({ currentTarget }: MouseEvent, resumed?: PendingCreation) {
    const next = { ...creation, pending: resumed };
    if (isInDialog(currentTarget)) setNested(next);
    else useOpenCreation.setState({ creation: next });
  }

  return (
    <Toolbar>
      {entity.creation && (
        <Button
          icon={Plus}
          variant={compact ? "bare" : "primary"}
          size={size}
          onClick={(event) => open(event)}
        >
          {label ?? t("zolCreate.add", { entity: entity.label })}
        </Button>
      )}
      {pending.map((each) => (
        <Button key={each.input.requestId} size={size} onClick={(event) => open(event, each)}>
          {t("zolCreate.resume", {
            name: own(each.input.values, entity.titleField ?? "name") || entity.label,
          })}
        </Button>
      ))}
      {nested && <ZolCreateDialog {...nested} onClose={() => setNested(null)} />}
    </Toolbar>
  );
}

/** The creations of this kind that the host still holds, read again whenever a dialog opens or closes. */
function usePendingCreations(
  { workspaceId, entity, context }: Pick<ZolCreateControlsProps, "workspaceId" | "entity" | "context">,
  isNestedOpen: boolean,
): PendingCreation[] {
  const [pending, setPending] = useState<PendingCreation[]>([]);
  const isOpen = useOpenCreation(({ creation }) => creation !== null) || isNestedOpen;

  useEffect(() => {
    let wanted = true;
    oruDesktop.zol.pendingCreations(workspaceId).then(
      (reply) => wanted && reply.ok && setPending(reply.value),
      () => wanted && setPending([]),
    );
    return () => {
      wanted = false;
    };
  }, [workspaceId, isOpen]);

  return pending.filter(
    ({ input }) =>
      input.entity === entity.key && (!context || own(input.values, context.field) === context.id),
  );
}

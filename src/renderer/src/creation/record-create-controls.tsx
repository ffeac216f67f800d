/*
 * Offers a button that opens the creation dialog, and one more for each creation that was begun
 * and is still pending. Both go through the same open function; a resumed one takes its pending
 * request along. What the dialog hook reports as opened also drives the reading of the pending
 * list.
 */
import { Button } from "@renderer/kit/button";
import { Toolbar } from "@renderer/kit/toolbar";
import { own } from "@renderer/records/display-value";
import { useStaleGuard } from "@renderer/util/use-stale-guard";
import type { PendingCreation } from "@shared/records/pending-writes";
import { Plus } from "lucide-react";
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import type { ZolCreateControlsProps } from "./new-record";
import type { Creation } from "./open-creation";
import { useCreationDialog } from "./use-creation-dialog";

/** Creates a record in one dialog, for an entity without a creation flow, and resumes what was begun. */
export function RecordCreateControls({ label, compact, ...creation }: ZolCreateControlsProps) {
  const { t } = useTranslation();
  const { entity } = creation;
  const { place, opened, open, nested } = useCreationDialog();
  const size = compact ? "short" : undefined;
  const pending = usePendingCreations(creation, opened);

  // An entity that can't be created gets no add button, yet its pending creations can still be
  // resumed. One without a title of its own goes by the entity's label.
  return (
    <Toolbar ref={place}>
      {entity.creation && (
        <Button icon={Plus} variant={compact ? "bare" : "primary"} size={size} onClick={() => open(creation)}>
          {label ?? t("zolCreate.add", { entity: entity.label })}
        </Button>
      )}
      {pending.map((each) => (
        <Button key={each.input.requestId} size={size} onClick={() => open({ ...creation, pending: each })}>
          {t("zolCreate.resume", {
            name: own(each.input.values, entity.titleField ?? "name") || entity.label,
          })}
        </Button>
      ))}
      {nested}
    </Toolbar>
  );
}

/** The creations of this kind that the host still holds, read again whenever a dialog opens or closes. */
function usePendingCreations(
  { workspaceId, entity, context }: Pick<ZolCreateControlsProps, "workspaceId" | "entity" | "context">,
  opened: Creation | null,
): PendingCreation[] {
  const [pending, setPending] = useState<PendingCreation[]>([]);
  const guard = useStaleGuard();

  // Only the reply to the latest read counts, so a slow earlier one can't bring back a finished
  // creation. A refusal leaves the list as it was; a call that fails altogether empties it.
  useEffect(() => {
    const isLatest = guard.begin();
    oruDesktop.zol.pendingCreations(workspaceId).then(
      (reply) => isLatest() && reply.ok && setPending(reply.value),
      () => isLatest() && setPending([]),
    );
  }, [workspaceId, opened, guard]);

  // The host answers for the whole workspace. Narrowing at each render lets another entity or
  // context take effect without a new read; without a context, all creations of the entity stay.
  return pending.filter(
    ({ input }) =>
      input.entity === entity.key && (!context || own(input.values, context.field) === context.id),
  );
}

import { Button } from "@renderer/kit/button";
import { sendOperation } from "@renderer/records/operations/send-operation";
import { ZolErrorMessage } from "@renderer/records/zol-error-message";
import { useCall } from "@renderer/util/use-call";
import type { TripOperationState } from "@shared/records/zol-operations";
import { nextTripPlanVersion } from "@shared/travel/trip-presentation";
import { Plus } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";

interface StartTripDraftButtonProps {
  workspaceId: string;
  initial: TripOperationState;
  /** The trip has to be read again. With its new draft, the button goes. */
  onStarted(): void;
  compact?: boolean;
}

/** Opens an empty draft of the next plan version. */
export function StartTripDraftButton({
  workspaceId,
  initial,
  onStarted,
  compact = false,
}: StartTripDraftButtonProps) {
  const { t } = useTranslation();
  const { error, call } = useCall();
  // Nobody knows whether an unanswered request opened a draft, and a second one must not.
  const [pressed, setPressed] = useState(false);
  const label = t("tripDraft.startVersion", { version: nextTripPlanVersion(initial) });

  async function start() {
    setPressed(true);
    const reply = await call(() =>
      sendOperation(workspaceId, initial, {
        requestId: crypto.randomUUID(),
        action: "start-draft",
        values: () => ({ reason: t("tripWizard.defaultReason") }),
      }),
    );
    if (!reply) return;
    const isRefused = !reply.ok && reply.definitive;
    if (isRefused) setPressed(false);
    if (reply.ok || isRefused) onStarted();
  }

  return (
    <>
      <Button
        icon={Plus}
        busy={pressed && !error}
        disabled={pressed && error !== null}
        aria-label={compact ? `${t("tripDraft.newDraft")} · ${label}` : undefined}
        data-tooltip={compact ? label : undefined}
        onClick={start}
      >
        {compact ? t("tripDraft.newDraft") : label}
      </Button>
      {error && <ZolErrorMessage error={error} />}
    </>
  );
}

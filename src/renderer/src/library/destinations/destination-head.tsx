import { AssistantButton } from "@renderer/content/assistant-button";
import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { Toolbar } from "@renderer/kit/toolbar";
import { displayValue } from "@renderer/records/display-value";
import { ZolErrorMessage } from "@renderer/records/zol-error-message";
import { useCall } from "@renderer/util/use-call";
import { AGENT_LABEL } from "@shared/permissions/permission-gate";
import type { DestinationDetail } from "@shared/records/destinations";
import type { ZolEntity } from "@shared/records/zol-model";
import { Pin } from "lucide-react";
import { useTranslation } from "react-i18next";
import { locationLine } from "../places";
import { linkedPlaces } from "./place-details";

interface DestinationHeadProps {
  workspaceId: string;
  place: ZolEntity;
  detail: DestinationDetail;
  refresh(): Promise<void>;
}

export function DestinationHead({ workspaceId, place, detail, refresh }: DestinationHeadProps) {
  const { t } = useTranslation();
  const { record, pinned } = detail;
  const { busy, error, call } = useCall();
  const location = locationLine(record, place);
  // Below the head stand the places that this one belongs to.
  const isLinked = linkedPlaces(record).some(([, { title }]) => title === location);

  const togglePin = () =>
    call(async () => {
      const reply = await oruDesktop.zol
        .pinDestination(workspaceId, { reference: record.reference, pinned: !pinned })
        .catch(() => ({ ok: false, error: "storage", definitive: false }) as const);
      // Until then the button would offer what has just been done.
      if (reply.ok) await refresh();
      return reply;
    });

  return (
    <>
      <p className="small quiet mb-1">
        {displayValue(record, place, "kind") || t("destinations.destination")}
      </p>
      <Head of="page" title={record.title} line={isLinked ? undefined : location}>
        <Toolbar>
          <Button icon={Pin} aria-pressed={pinned} busy={busy} onClick={togglePin}>
            {t(pinned ? "destinations.unpin" : "destinations.pin")}
          </Button>
          <AssistantButton>{t("workspaceHub.discuss", { name: AGENT_LABEL })}</AssistantButton>
        </Toolbar>
      </Head>
      {error && <ZolErrorMessage error={error} />}
    </>
  );
}

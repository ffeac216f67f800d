import {
  openWorkspacePage,
  openWorkspaceRecord,
  openWorkspaceSection,
} from "@renderer/content/guarded-navigation";
import { CrumbSteps } from "@renderer/kit/crumbs";
import { useVisitState } from "@renderer/navigation/use-visit-state";
import { useWorkspaceContext } from "@renderer/navigation/workspace-context";
import { RecordAwaited } from "@renderer/records/record-awaited";
import { useZolRead } from "@renderer/records/use-zol-read";
import { type ZolReference, zolIdentity } from "@shared/content/workspace-references";
import type { DestinationDetail } from "@shared/records/destinations";
import type { ZolEntity, ZolModel } from "@shared/records/zol-model";
import { useEffect } from "react";
import { createPortal } from "react-dom";
import { useTranslation } from "react-i18next";
import { AgencyGuide } from "./agency-guide";
import { DestinationHead } from "./destination-head";
import { PlaceDetails, PlaceLinks } from "./place-details";
import { SharedDestinationKnowledge } from "./shared-destination-knowledge";

interface DestinationProfileProps {
  workspaceId: string;
  name: string;
  model: ZolModel;
  reference: ZolReference;
  /** Where the profile adds its steps to the crumbs of the window. */
  crumbs: HTMLElement | null;
}

/** One place, with what the workspace and the travel library know of it. */
export function DestinationProfile(props: DestinationProfileProps) {
  const { workspaceId, model, reference } = props;
  const key = JSON.stringify(["destination", model.modelDigest, zolIdentity(reference)]);
  const { value, error, refresh } = useZolRead(workspaceId, key, () =>
    oruDesktop.zol.destination(workspaceId, reference),
  );
  // It stays open while the profile is away for a failed read.
  const [isWriting, setWriting] = useVisitState("note", false);
  const place = model.entities.find((entity) => entity.key === "place");

  if (value && !error && place)
    return (
      <div data-navigation-ready="true">
        <Destination
          {...props}
          place={place}
          detail={value}
          refresh={refresh}
          isWriting={isWriting}
          setWriting={setWriting}
        />
      </div>
    );
  return <RecordAwaited error={error} refresh={refresh} />;
}

interface DestinationProps extends DestinationProfileProps {
  place: ZolEntity;
  detail: DestinationDetail;
  refresh(): Promise<void>;
  isWriting: boolean;
  setWriting(isWriting: boolean): void;
}

function Destination({
  workspaceId,
  name,
  model,
  crumbs,
  place,
  detail,
  refresh,
  isWriting,
  setWriting,
}: DestinationProps) {
  const { t } = useTranslation();
  const { record, hubPageId, guide } = detail;
  const { reference, title } = record;
  const identity = zolIdentity(reference);
  useEffect(() => {
    const { setRecord } = useWorkspaceContext.getState();
    setRecord({ workspaceId, reference, title, entity: place.label });
    return () => setRecord(null);
  }, [workspaceId, reference, title, place.label]);

  function openHub() {
    if (hubPageId) void openWorkspacePage(workspaceId, name, hubPageId);
    else void openWorkspaceSection(workspaceId, name, "collection", "place");
  }

  return (
    <>
      {crumbs &&
        createPortal(
          <CrumbSteps
            trail={[{ key: "hub", name: t("destinations.back"), onOpen: openHub }]}
            current={title}
          />,
          crumbs,
        )}
      <DestinationHead workspaceId={workspaceId} place={place} detail={detail} refresh={refresh} />
      <PlaceLinks
        record={record}
        open={(linked) => void openWorkspaceRecord(workspaceId, name, linked, "overview")}
      />
      <div className="parts">
        {model.placeKnowledge && (
          <SharedDestinationKnowledge
            key={`${workspaceId} ${model.modelDigest} ${identity}`}
            workspaceId={workspaceId}
            name={name}
            reference={reference}
            browsable={!!model.placeLibrary}
          />
        )}
        <AgencyGuide
          key={identity}
          workspaceId={workspaceId}
          name={name}
          reference={reference}
          guide={guide}
          isWriting={isWriting}
          setWriting={setWriting}
        />
        <PlaceDetails workspaceId={workspaceId} record={record} place={place} />
      </div>
    </>
  );
}

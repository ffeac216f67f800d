/*
 * Renders the pane that hubPane chose for a workspace with a record model. ModelPane is one switch
 * over `pane.kind`, and the larger views are loaded through dynamic imports. What differs between
 * the cases is mostly the `key`, which decides whether going elsewhere starts a view afresh or
 * hands the present one new props.
 */
import { Button } from "@renderer/kit/button";
import { EmptyState } from "@renderer/kit/empty-state";
import { onDemand } from "@renderer/kit/on-demand";
import type { ContentNavigationTarget } from "@renderer/navigation/navigation-target";
import type { ZolReference } from "@shared/content/workspace-references";
import type { ZolModel } from "@shared/records/zol-model";
import { useEffect } from "react";
import { useTranslation } from "react-i18next";
import { OtherChanges } from "./change-list";
import type { HubProps, PaneWithModel } from "./hub-pane";

/**
 * The import stands inside the function, here and below, so a view's code is fetched when its
 * loader runs and not along with this module.
 */
const Collection = onDemand(async () => (await import("@renderer/collections/collection")).Collection);
const WorkspaceOverview = onDemand(
  async () => (await import("@renderer/collections/workspace-overview")).WorkspaceOverview,
);
const FamilyOfficeHome = onDemand(
  async () => (await import("@renderer/family/family-office-home")).FamilyOfficeHome,
);
const FamilyOfficeArea = onDemand(
  async () => (await import("@renderer/family/family-office-area")).FamilyOfficeArea,
);
const FamilyTripEditor = onDemand(
  async () => (await import("@renderer/collections/family-trips/family-trip-editor")).FamilyTripEditor,
);
const RecordExperience = onDemand(
  async () => (await import("@renderer/record-pages/record-experience")).RecordExperience,
);
const DestinationProfile = onDemand(
  async () => (await import("@renderer/library/destinations/destination-profile")).DestinationProfile,
);
const TravelLibrary = onDemand(async () => (await import("@renderer/library/travel-library")).TravelLibrary);
const WorkspaceWork = onDemand(async () => (await import("./workspace-work")).WorkspaceWork);
const ZolErrorMessage = onDemand(
  async () => (await import("@renderer/records/zol-error-message")).ZolErrorMessage,
  "line",
);

interface ModelPaneProps extends HubProps {
  /**
   * Chosen by hubPane from the same model that is passed beside it, so the entity and the
   * reference in it fit that model.
   */
  pane: PaneWithModel;
  model: ZolModel;
  /**
   * Null when the user hasn't gone anywhere yet; the keys below then hold "undefined" in place of
   * a nonce.
   */
  target: ContentNavigationTarget | null;
  /** Where a record's page adds its steps. */
  crumbs: HTMLElement | null;
}

/** A section of a workspace that has business records. */
export function ModelPane({ pane, target, crumbs, ...hub }: ModelPaneProps) {
  const { t } = useTranslation();
  // Whatever is shown first, a record comes next.
  useEffect(() => void requestIdleCallback(RecordExperience.preload), []);
  // The model sits in the rest props as well, because it isn't taken out in the parameter list.
  const { workspaceId, name, model, open } = hub;
  /** Every visit starts with a fresh page. All records here are of one model, so this much tells them apart. */
  const visitOf = ({ entity, recordId }: ZolReference) => `${entity} ${recordId} ${target?.nonce}`;

  // Each kind of PaneWithModel has its case and there is no default, so a kind added to the type
  // needs one here, or nothing is drawn for it.
  switch (pane.kind) {
    // With nonce 7, record 42 of "trip" has the key "trip 42 7". Opening it again with nonce 8
    // changes the key, and React mounts a new page without the state of the earlier visit.
    case "record":
      return (
        <RecordExperience
          key={visitOf(pane.reference)}
          workspaceId={workspaceId}
          name={name}
          model={model}
          reference={pane.reference}
          tab={target?.recordTab}
          navigationRoot={crumbs}
        />
      );
    // Keyed by the visit and not by the model, so a model that is read again arrives as a prop and
    // leaves the state alone.
    case "work":
      return <WorkspaceWork key={target?.nonce} workspaceId={workspaceId} name={name} model={model} />;
    case "unavailable":
      return <ZolErrorMessage error="unavailable" />;
    // There is no work to list in a family workspace, so the button leads back to its home.
    case "family-work":
      return (
        <EmptyState action={<Button onClick={() => open("home")}>{t("family.title")}</Button>}>
          {t("family.workBoundary")}
        </EmptyState>
      );
    // The key is the entity alone: going from "client" to "trip" mounts a fresh collection, while
    // a new nonce for the same entity doesn't change it.
    case "collection":
      return (
        <Collection
          key={pane.entity.key}
          workspaceId={workspaceId}
          name={name}
          model={model}
          entity={pane.entity}
          intro={t(pane.intro)}
        />
      );
    case "overview":
      return <WorkspaceOverview workspaceId={workspaceId} name={name} model={model} />;
    case "family-home":
      return (
        <div className="parts gap-10">
          <FamilyOfficeHome workspaceId={workspaceId} name={name} model={model} />
          {/* A household has no work section, and a draft outlives the conversation that it comes from. */}
          <OtherChanges workspaceId={workspaceId} />
        </div>
      );
    // Without a key, another family section reaches the component as a changed `section` prop.
    case "family-area":
      return <FamilyOfficeArea workspaceId={workspaceId} name={name} model={model} section={pane.section} />;
    // A model without a writer, or with one that doesn't say it is writable, gives `false`, so
    // editing has to be granted expressly.
    case "family-trip":
      return (
        <FamilyTripEditor
          key={visitOf(pane.reference)}
          workspaceId={workspaceId}
          reference={pane.reference}
          writable={model.writer?.writable === true}
        />
      );
    // Takes the same breadcrumb element that the record page receives as `navigationRoot`.
    case "destination":
      return (
        <DestinationProfile
          key={visitOf(pane.reference)}
          workspaceId={workspaceId}
          name={name}
          model={model}
          reference={pane.reference}
          crumbs={crumbs}
        />
      );
    case "library":
      return (
        <TravelLibrary
          // Not with another model, which would take an open form away.
          key={target?.nonce}
          workspaceId={workspaceId}
          name={name}
          library={pane.library}
        />
      );
  }
}

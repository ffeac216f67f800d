/*
 * Draws the bar above a workspace: the way back and the breadcrumbs on the left, the blueprint
 * badge, the connection status and the assistant on the right. HubHeader holds no state of its
 * own. WorkspaceView hands it the place, the read of the record model and the hosted connection,
 * and the texts are derived from these while rendering. A record's page fills an element that the
 * header passes up through `crumbs`; as long as that element is empty, placeLabel names the
 * section instead.
 */
import { BlueprintVersionBadge } from "@renderer/configuration/blueprint-version-badge";
import { AssistantButton } from "@renderer/content/assistant-button";
import { blueprintFacts } from "@renderer/content/blueprint-version-text";
import { isFamilyWorkspace } from "@renderer/content/family-workspace";
import { goBackWorkspace, openConnectionSettings } from "@renderer/content/guarded-navigation";
import { ShowSidebarButton } from "@renderer/frame/show-sidebar-button";
import { SignInAgain } from "@renderer/hosted/sign-in-again";
import { hostedLabel } from "@renderer/hosted/use-hosted-connection";
import { Button } from "@renderer/kit/button";
import { cx } from "@renderer/kit/class-names";
import { Crumbs } from "@renderer/kit/crumbs";
import { IconButton } from "@renderer/kit/icon-button";
import { GullMark } from "@renderer/kit/marks";
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import type { ContentNavigationTarget } from "@renderer/navigation/navigation-target";
import { connectionLabel } from "@renderer/records/connection-label";
import type { LiveRead } from "@renderer/util/use-live-read";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import type { HostedConnection } from "@shared/hosted/hosted-workspace";
import type { Translate } from "@shared/i18n/translate";
import { AGENT_LABEL } from "@shared/permissions/permission-gate";
import type { ZolModel } from "@shared/records/zol-model";
import { ArrowLeft, ChevronRight } from "lucide-react";
import { useTranslation } from "react-i18next";
import type { HubProps } from "./hub-pane";
import { sectionLabel } from "./labels";

/**
 * Kept this narrow so that WorkspaceView can pass a bare `{ section: "home" }` when there is no
 * navigation target.
 */
type Place = Pick<ContentNavigationTarget, "section" | "entityKey" | "record">;

interface HubHeaderProps extends HubProps {
  place: Place;
  /**
   * Its error may already be replaced by the hosted sign-in state, so that the header and the pane
   * below give the same reason.
   */
  read: LiveRead<ZolModel>;
  /**
   * Null also while a hosted connection is still being read, which `isConnecting` tells apart from
   * having none.
   */
  connection: HostedConnection | null;
  /** Until its connection is read, a hosted workspace would be taken for a local one. */
  isConnecting: boolean;
  /** Takes the element to which a record's page adds its steps, which then stand for the section. */
  crumbs(element: HTMLElement | null): void;
}

/** The plural of the records shown, or else the section. */
function placeLabel({ section, entityKey, record }: Place, model: ZolModel | null, t: Translate): string {
  // Any section but these two gives `false`, and a record section without a record gives
  // `undefined`. Neither matches an entity key, so the section's own label is used.
  const shownKey = section === "collection" ? entityKey : section === "record" && record?.entity;
  const entity = model?.entities.find(({ key }) => key === shownKey);
  // Also the way out while the model is still null: a collection of "trip" reads as the general
  // records label first, and as the entity's plural once the model is there.
  return entity?.plural ?? sectionLabel(section, t);
}

/** Where the user is on the left, and how the workspace is connected on the right. */
export function HubHeader({
  workspaceId,
  name,
  open,
  place,
  read,
  connection,
  isConnecting,
  crumbs,
}: HubHeaderProps) {
  const { t } = useTranslation();
  const { value: model, error } = read;
  // The back button comes with the first entry in the history and goes with the last.
  const canGoBack = useContentNavigation((state) => state.history.length > 0);

  // A hosted connection speaks for itself; without one, the label has to come from how reading the
  // records went.
  const status = connection ? hostedLabel(connection, t) : connectionLabel(error, model !== null, t);
  // The personal space has no blueprint, though it may be reached over the connection of a workspace that has.
  const ofBlueprint = workspaceId === PERSONAL_CONTENT_WORKSPACE_ID ? null : connection;
  // `||` rather than `??`, so that an empty email gives way to the label too.
  const account = connection?.accountEmail || connection?.accountLabel;
  // Empty parts are dropped before joining, so "Connected" without an account stays "Connected",
  // and with the account "Team" becomes "Connected · Team". The tooltip and the accessible name
  // use this full text, because a narrow window hides the account in the button.
  const fullStatus = [status, account].filter(Boolean).join(" · ");
  // For a hosted workspace only its availability counts, even if the records failed to load.
  // Otherwise a model must be there without an error: one still held after a failed read leaves
  // the dot dim.
  const isConnected = connection ? connection.availability === "connected" : model !== null && !error;

  // The section label hides itself through the `peer` class of the span before it, so the two must
  // stay siblings in this order. While connecting, the badge and the status are `invisible` rather
  // than left out, which keeps their space and stops the bar from jumping.
  return (
    <header className="flex h-10 flex-none items-center gap-1 border-border border-b px-2">
      <ShowSidebarButton size="short" />
      {canGoBack && (
        <IconButton
          icon={ArrowLeft}
          size="short"
          label={t("workspaceHub.back")}
          data-in-a-row
          onClick={goBackWorkspace}
        />
      )}
      <div className="min-w-0 flex-1">
        <Crumbs
          label={t("workspaceHub.workspaceNavigation")}
          trail={[{ key: "home", name, onOpen: () => open("home") }]}
        >
          <ChevronRight className="icon tiny" />
          <span ref={crumbs} className="crumbs peer p-0 empty:hidden" />
          <span className="cut peer-[:not(:empty)]:hidden" aria-current="page">
            {placeLabel(place, model, t)}
          </span>
        </Crumbs>
      </div>
      {!(model && isFamilyWorkspace(model)) && (
        <BlueprintVersionBadge
          {...blueprintFacts(model, ofBlueprint)}
          compact
          className={cx("@max-[60rem]/main:hidden", isConnecting && "invisible")}
        />
      )}
      <SignInAgain
        connection={connection}
        size="short"
        data-tooltip={account}
        onOther={() => void openConnectionSettings(workspaceId, name)}
      >
        <Button
          variant="bare"
          size="short"
          className={cx("small min-w-0 px-2 font-normal text-quiet", isConnecting && "invisible")}
          aria-label={t("workspaceHub.connectionSettings", { status: fullStatus })}
          data-tooltip={fullStatus}
          onClick={() => open("settings")}
        >
          <span
            className={cx("size-2 flex-none rounded-full", isConnected ? "bg-good" : "bg-dim")}
            data-connected={isConnected}
          />
          <span className="cut">
            {status}
            {account && <span className="@max-[60rem]/main:hidden"> · {account}</span>}
          </span>
        </Button>
      </SignInAgain>
      <AssistantButton
        variant="bare"
        size="short"
        className="px-2"
        aria-label={t("sefa.open", { name: AGENT_LABEL })}
        data-assistant-launcher
      >
        <GullMark className="size-5 text-tone" />
        {t("sefa.ask", { name: AGENT_LABEL })}
      </AssistantButton>
    </header>
  );
}

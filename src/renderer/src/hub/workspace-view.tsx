import { openWorkspaceSection } from "@renderer/content/guarded-navigation";
import { useContentConnection } from "@renderer/hosted/use-hosted-connection";
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { OutageListenerContext, useZolModel } from "@renderer/records/use-zol-read";
import { useAppStore } from "@renderer/store/app-store";
import { isHostedWorkspace } from "@shared/workspaces/workspace";
import { useCallback, useEffect, useState } from "react";
import { ContentPane } from "./content-pane";
import { HubHeader } from "./hub-header";
import { type HubProps, hubPane } from "./hub-pane";
import { ScrolledPane } from "./scrolled-pane";

interface WorkspaceViewProps {
  workspaceId: string;
  name: string;
  configuration: boolean;
}

const SIGNED_OUT = ["disconnected", "sign-in-again"];

/** The header of a workspace, and under it the section that the user is in. */
export function WorkspaceView({ workspaceId, name, configuration }: WorkspaceViewProps) {
  const target = useContentNavigation((state) => state.target);
  const model = useZolModel(workspaceId);
  const { connection, loading, refresh: checkConnection } = useContentConnection(workspaceId);
  const isHosted = useAppStore(({ workspaces }) =>
    workspaces.some((workspace) => workspace.id === workspaceId && isHostedWorkspace(workspace)),
  );
  // Without a sign-in no trying again would help, and the reason is no other.
  const signedOut = SIGNED_OUT.find((availability) => availability === connection?.availability);
  const read = model.error !== null && signedOut ? { ...model, error: signedOut } : model;
  const [crumbs, setCrumbs] = useState<HTMLElement | null>(null);

  // Any part of the screen may be the first to find the service away, or back: the line above them all has to follow.
  const isAway = model.error === "offline";
  const { refresh: readModel } = model;
  const onOutage = useCallback(
    (isPartAway: boolean) => void (isPartAway !== isAway && readModel()),
    [isAway, readModel],
  );
  // Only the records are read again by themselves, so the connection has to follow them.
  const isBack = model.value !== null && model.error === null;
  const isNews =
    (isAway && connection?.availability === "connected") ||
    (isBack && connection?.availability === "offline");
  useEffect(() => {
    if (isNews) void checkConnection();
  }, [isNews, checkConnection]);

  const place = configuration ? { section: "settings" as const } : (target ?? { section: "home" as const });
  // Once it is known that there is no model, reading again must not take away what the user is doing.
  const pane = hubPane(place, read.value, read.loading && read.error === null);
  const hub: HubProps = {
    workspaceId,
    name,
    open: (section) => void openWorkspaceSection(workspaceId, name, section),
  };

  return (
    <div className="flex min-h-0 flex-1 flex-col">
      <HubHeader
        {...hub}
        place={place}
        read={read}
        connection={connection}
        isConnecting={isHosted && loading && !connection}
        crumbs={setCrumbs}
      />
      <OutageListenerContext value={onOutage}>
        {pane.kind === "content" ? (
          <ContentPane {...hub} mode={pane.mode} model={read.value} />
        ) : (
          <ScrolledPane
            {...hub}
            pane={pane}
            read={read}
            // What is done in the settings belongs to no visit, least of all to the one behind them.
            target={configuration ? null : target}
            crumbs={crumbs}
            retry={() => void Promise.all([read.refresh(), checkConnection()])}
          />
        )}
      </OutageListenerContext>
    </div>
  );
}

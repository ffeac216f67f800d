import { useHostedCatalog } from "@renderer/frame/switcher/use-hosted-catalog";
import { Button, type LinkButton } from "@renderer/kit/button";
import { useAppStore } from "@renderer/store/app-store";
import type { HostedConnection } from "@shared/hosted/hosted-workspace";
import { useTranslation } from "react-i18next";

interface OpenWorkspaceProps {
  /** Whether the user can go on there. `active` is how the workspace that they are in is connected. */
  suits(connection: HostedConnection, active: HostedConnection | undefined): boolean;
  onOpened?(): void;
  /** The kind of button. */
  as?: typeof Button | typeof LinkButton;
}

const REACHABLE = ["connected", "offline"];

/** Offers another workspace of the user's, where the active one doesn't show what they look for. */
export function OpenWorkspace({ suits, onOpened, as: Control = Button }: OpenWorkspaceProps) {
  const { t } = useTranslation();
  const { workspaces, activeWorkspace, activateWorkspace } = useAppStore();
  const catalog = useHostedCatalog(() => {}) ?? [];
  const active = catalog.find(({ workspaceId }) => workspaceId === activeWorkspace?.id)?.connection;
  const found = catalog.find(
    ({ connection }) => REACHABLE.includes(connection.availability) && suits(connection, active),
  );
  const workspace = workspaces.find(({ id }) => id === found?.workspaceId);
  if (!workspace) return null;
  const open = async () => (await activateWorkspace(workspace.id, { leavingChat: true })) && onOpened?.();
  return <Control onClick={open}>{t("commsView.openWorkspace", { name: workspace.name })}</Control>;
}

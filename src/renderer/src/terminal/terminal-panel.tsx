import { useAppStore } from "@renderer/store/app-store";
import { useState } from "react";
import { TerminalSession, type TerminalSessionProps } from "./terminal-session";

/** One terminal for each workspace. One whose folder changes gets a new terminal. */
export function TerminalPanel() {
  const workspaces = useAppStore((state) => state.workspaces);
  const visibleId = useAppStore((state) => (state.terminalOpen ? state.activeWorkspace?.id : undefined));
  return workspaces.map(({ id, path }) => (
    <ProjectTerminal key={`${id}:${path}`} workspaceId={id} visible={id === visibleId} />
  ));
}

/** Nothing until it is first shown; from then on it is only hidden. */
function ProjectTerminal(props: TerminalSessionProps) {
  const [wasShown, setWasShown] = useState(false);
  if (props.visible && !wasShown) setWasShown(true);
  return wasShown && <TerminalSession {...props} />;
}

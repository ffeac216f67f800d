import type { AppState } from "@renderer/store/app-state";
import { useAppStore } from "@renderer/store/app-store";
import { effectiveSetting } from "@renderer/store/settings/settings-slice";
import { useStaleGuard } from "@renderer/util/use-stale-guard";
import { useEffect, useRef, useState } from "react";
import { loadTerminalFont, ShellScreen } from "./shell-screen";

const selectTerminalFontSize = (state: AppState) => effectiveSetting(state, "terminalFontSize");

/** Keeps a `ShellScreen` in the element that gets `containerRef`, for as long as the component lives. */
export function useShellScreen(workspaceId: string) {
  const containerRef = useRef<HTMLDivElement>(null);
  const [screen, setScreen] = useState<ShellScreen>();
  const guard = useStaleGuard();
  const [shellName, onShellName] = useState<string>();
  const fontSize = useAppStore(selectTerminalFontSize);

  useEffect(() => {
    // Development sets a component up twice. The first set-up is over before it has a screen, so it stops no shell.
    const isLatest = guard.begin();
    let opened: ShellScreen | undefined;
    void loadTerminalFont().then(() => {
      const container = containerRef.current;
      if (!isLatest() || !container) return;
      const fontSize = selectTerminalFontSize(useAppStore.getState());
      opened = new ShellScreen({ workspaceId, container, fontSize, onShellName });
      setScreen(opened);
    });
    return () => {
      opened?.dispose();
    };
  }, [workspaceId, guard]);

  useEffect(() => screen?.setFontSize(fontSize), [screen, fontSize]);

  return { containerRef, screen, shellName };
}

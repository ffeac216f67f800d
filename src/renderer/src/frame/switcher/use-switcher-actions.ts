/*
 * Runs the switcher's actions one at a time, keeping which one is running and whether one failed.
 * A switch enters the workspace first and then opens its home section.
 */
import { enterWorkspace, openWorkspaceSection } from "@renderer/content/guarded-navigation";
import { openLocalFolder } from "@renderer/workspaces/open-local-folder";
import { useState } from "react";

async function showWorkspace(id: string, name: string): Promise<boolean> {
  return (await enterWorkspace(id)) && openWorkspaceSection(id, name, "home");
}

/** One action at a time; the switcher closes when it has led somewhere. */
export function useSwitcherActions(close: () => void) {
  const [running, setRunning] = useState<"switch" | "folder" | null>(null);
  const [failed, setFailed] = useState(false);

  async function run(kind: "switch" | "folder", action: () => Promise<boolean>) {
    if (running) return;
    setRunning(kind);
    if (kind === "switch") setFailed(false);
    try {
      // False means that the action led nowhere: the switcher stays open without an error. Only a
      // throw sets the failure.
      if (await action()) close();
    } catch {
      setFailed(true);
    }
    setRunning(null);
  }

  return {
    running,
    failed,
    fail: () => setFailed(true),
    switchTo: (id: string, name: string) => run("switch", () => showWorkspace(id, name)),
    openFolder: () => run("folder", openLocalFolder),
  };
}

import { formatIpcError } from "@renderer/util/ipc-error";
import { createStaleGuard } from "@shared/util/stale-guard";
import { useEffect, useState } from "react";
import { usePanelKey } from "../use-panel-key";
import { toEditorText } from "./file-text";

const GIT_MARKER_RELOAD_DEBOUNCE_MS = 300;

interface GitSnapshot {
  diff: string;
  error: string | null;
}

const EMPTY: GitSnapshot = { diff: "", error: null };

async function readSnapshot(filePath: string, savedText: string): Promise<GitSnapshot> {
  try {
    const diff = await oruDesktop.files.getDiff(filePath);
    // Of a file that is gone the editor tells by itself.
    const file = await oruDesktop.files.readEditable(filePath);
    const describesSavedText = file.kind === "text" && toEditorText(file.content) === savedText;
    return describesSavedText ? { diff, error: null } : EMPTY;
  } catch (error) {
    return { diff: "", error: formatIpcError(error) };
  }
}

/** Git's diff of the text that the user last loaded or saved, and never of another. */
export function useGitSnapshot(filePath: string, savedText: string): GitSnapshot {
  const panelKey = usePanelKey();
  const [loaded, setLoaded] = useState({ filePath, savedText, panelKey, ...EMPTY });

  useEffect(() => {
    if (panelKey === null) return;
    const guard = createStaleGuard();
    let timer: ReturnType<typeof setTimeout> | undefined;
    async function load() {
      const isLatest = guard.begin();
      const snapshot = await readSnapshot(filePath, savedText);
      if (isLatest()) setLoaded({ filePath, savedText, panelKey, ...snapshot });
    }
    function loadSoon() {
      clearTimeout(timer);
      timer = setTimeout(load, GIT_MARKER_RELOAD_DEBOUNCE_MS);
    }

    void load();
    const unsubscribe = oruDesktop.onFileChange(loadSoon);
    window.addEventListener("focus", loadSoon);
    return () => {
      guard.begin();
      clearTimeout(timer);
      unsubscribe();
      window.removeEventListener("focus", loadSoon);
    };
  }, [filePath, savedText, panelKey]);

  const counts =
    loaded.filePath === filePath && loaded.savedText === savedText && loaded.panelKey === panelKey;
  return counts ? loaded : EMPTY;
}

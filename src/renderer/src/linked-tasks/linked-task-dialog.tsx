/*
 * Switches between the form that starts a linked task and the form that edits a repository set,
 * following the view in the app store. The task's entries live here, above both forms, so they
 * outlast the switch. The sets are read on mount and again on each return to the start form.
 */
import { useEscape } from "@renderer/kit/use-escape";
import { useAppStore } from "@renderer/store/app-store";
import { formatIpcError } from "@renderer/util/ipc-error";
import type { LinkedTaskOptions } from "@shared/workspaces/linked-task";
import type { RepoSet } from "@shared/workspaces/repo-set";
import { useCallback, useEffect, useState } from "react";
import { RepoSetDialog } from "./repo-set-dialog";
import { StartDialog } from "./start-dialog";

/** Starting a linked task, and the detour to edit a set, which keeps what was entered for the task. */
export function LinkedTaskDialog({ onClose }: { onClose(): void }) {
  const shown = useAppStore((state) => state.linkedTaskDialog);
  const show = useAppStore((state) => state.setLinkedTaskDialog);
  const [listed, setListed] = useState<{ sets: RepoSet[]; failure?: string }>();
  const [task, setTask] = useState<Required<LinkedTaskOptions>>({ setId: "", mode: "isolated", name: "" });

  const readSets = useCallback(
    () =>
      oruDesktop.repoSets.list().then(
        (sets) => setListed({ sets }),
        (error) => setListed({ sets: [], failure: formatIpcError(error) }),
      ),
    [],
  );
  useEffect(() => void readSets(), [readSets]);
  useEscape(onClose, !listed);

  // The new list has to arrive before the start form shows, or a set saved just now would be
  // missing from it. Called without an id, it keeps the set chosen earlier.
  async function backToStart(setId = task.setId) {
    await readSets();
    // The dialog may have been closed during the read, and showing the start view would then open
    // it again. The store is asked directly because `shown` is from an earlier render.
    if (!useAppStore.getState().linkedTaskDialog) return;
    setTask({ ...task, setId });
    show({ view: "start" });
  }

  if (!listed || !shown) return null;
  if (shown.view === "edit") {
    const set = listed.sets.find(({ id }) => id === shown.setId);
    return (
      <RepoSetDialog
        key={shown.setId}
        set={set}
        firm={task.name !== ""}
        onDone={backToStart}
        onClose={onClose}
      />
    );
  }
  return (
    <StartDialog
      sets={listed.sets}
      listFailure={listed.failure}
      task={task}
      onChange={(change) => setTask({ ...task, ...change })}
      onEdit={(setId) => show({ view: "edit", setId })}
      onClose={onClose}
    />
  );
}

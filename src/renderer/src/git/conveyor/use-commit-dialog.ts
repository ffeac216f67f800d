import { noteAnswered } from "@renderer/kit/use-unasked-cover";
import { isActiveCheckout } from "@renderer/store/workspaces/git-operation";
import { useStaleGuard } from "@renderer/util/use-stale-guard";
import type { CommitMessageErrorCode, CommitSelection } from "@shared/git/types";
import { useCallback, useEffect, useRef, useState } from "react";
import type { DiffFile } from "../diff/diff-model";
import { commitChanges, finishCommit } from "./conveyor-operations";
import {
  commitDialogHasContent,
  hasCommittableChanges,
  isStaged,
  newFilesUnseen,
  selectionNewFiles,
  stagedLeftOut,
  unseenChangesBlocker,
} from "./conveyor-rules";
import {
  type ChangeMarks,
  forgetMessage,
  isMessageOver,
  keepMessage,
  keepNewFiles,
  markChange,
  readMessage,
  readNewFiles,
} from "./kept-message";
import type { Conveyor } from "./use-conveyor";

export interface CommitDraft {
  /** The commit that its changes come after. */
  head: string | undefined;
  message: string;
  pushAfter: boolean;
  /** Absent when the commit follows the index. */
  paths: string[] | undefined;
  /** The changes as the user has seen them. */
  shown: DiffFile[];
  marks: ChangeMarks;
  newFiles: string[];
  chosenNewFiles: string[];
  hasTrackedChanges: boolean;
  /** How many staged files the commit leaves staged. */
  stagedLeftOut: number;
  /** How many new files the view doesn't offer. */
  newFilesUnseen: number;
}

type SuggestionState = "idle" | "generating" | CommitMessageErrorCode;

/** Equal for two drafts that would record the same files after the same commit. */
function commitMessageScope({
  head,
  paths,
  chosenNewFiles,
}: Pick<CommitDraft, "head" | "paths" | "chosenNewFiles">): string {
  return JSON.stringify([head, paths ?? null, chosenNewFiles]);
}

function contentOf({ paths, chosenNewFiles }: CommitDraft): CommitSelection {
  if (!paths) return {};
  return chosenNewFiles.length > 0 ? { paths, newFiles: chosenNewFiles } : { paths };
}

/** The files of the commit that somebody else, such as an agent, has changed since the dialog opened. */
function changedSince(
  { paths, newFiles, chosenNewFiles, shown }: CommitDraft,
  current: DiffFile[],
): string[] {
  const seen = new Map(shown.map(({ label, patch }) => [label, patch]));
  const isTaken = (label: string) =>
    (!paths || paths.includes(label)) && (!newFiles.includes(label) || chosenNewFiles.includes(label));
  return current.flatMap(({ label, patch }) => (isTaken(label) && seen.get(label) !== patch ? [label] : []));
}

/** The commit dialog's draft, null while it is closed. A suggestion outlives a closing. */
export function useCommitDialog(
  conveyor: Conveyor,
  selection: { paths: string[] } | undefined,
  shown: DiffFile[],
  showsIndex: boolean,
  gitPrefix: string,
) {
  const { checkout, gitFiles, status, setError, run } = conveyor;
  const [draft, setDraft] = useState<CommitDraft | null>(null);
  const [suggestion, setSuggestion] = useState<SuggestionState>("idle");
  const guard = useStaleGuard();
  const lastSuggestion = useRef<{ scope: string; message: string } | null>(null);
  /** Typed since the last click on Suggest; such text wins over the suggestion. */
  const edited = useRef(false);

  function markChanges(): ChangeMarks {
    // Of a file that is staged in part, the working view shows the rest only.
    const isPart = ({ label }: DiffFile) => !showsIndex && isStaged(gitFiles, label);
    return new Map(
      shown.flatMap((file) => (file.paths ? [[file.label, isPart(file) ? null : markChange(file)]] : [])),
    );
  }

  /** What was typed outlives the dialog, and also a commit that is refused. */
  function keep({ marks, newFiles, chosenNewFiles }: CommitDraft, message: string) {
    const taken = [...marks].filter(([path]) => !newFiles.includes(path) || chosenNewFiles.includes(path));
    if (message || chosenNewFiles.length > 0)
      keepMessage(checkout.root, message, taken.length > 0 ? new Map(taken) : marks);
    else forgetMessage(checkout.root);
  }

  function type(message: string) {
    edited.current = true;
    if (draft) keep(draft, message);
    setDraft((open) => open && { ...open, message });
  }

  function open(pushAfter: boolean) {
    const paths = selection?.paths;
    const blocker = showsIndex && paths ? unseenChangesBlocker(gitFiles, paths) : null;
    setError(blocker);
    if (blocker || paths?.length === 0) return;
    const marks = markChanges();
    if (isMessageOver(checkout.root, gitFiles, marks)) {
      forgetMessage(checkout.root);
      keepNewFiles(checkout.root, []);
    }
    const newFiles = selectionNewFiles(gitFiles, selection);
    const kept = new Set(readNewFiles(checkout.root));
    const chosenNewFiles = newFiles.filter((file) => kept.has(file));
    const content = { head: status?.head, paths, chosenNewFiles };
    const last = lastSuggestion.current;
    const suggested = last?.scope === commitMessageScope(content) ? last.message : undefined;
    setDraft({
      ...content,
      message: readMessage(checkout.root) || suggested || "",
      pushAfter,
      shown,
      marks,
      newFiles,
      hasTrackedChanges: hasCommittableChanges(gitFiles, selection),
      stagedLeftOut: paths ? stagedLeftOut(gitFiles, paths, gitPrefix).length : 0,
      newFilesUnseen: paths ? newFilesUnseen(gitFiles, paths, gitPrefix).length : 0,
    });
  }

  const toggleNewFile = useCallback((path: string, checked: boolean) => {
    setDraft((open) => {
      if (!open) return null;
      const chosen = new Set(open.chosenNewFiles);
      return {
        ...open,
        chosenNewFiles: open.newFiles.filter((file) => (file === path ? checked : chosen.has(file))),
      };
    });
  }, []);

  const { newFiles, chosenNewFiles } = draft ?? {};
  useEffect(() => {
    if (!newFiles || !chosenNewFiles) return;
    // Another view may offer other files: what was chosen there stands.
    const chosenElsewhere = readNewFiles(checkout.root).filter((file) => !newFiles.includes(file));
    keepNewFiles(checkout.root, [...chosenElsewhere, ...chosenNewFiles]);
  }, [checkout.root, newFiles, chosenNewFiles]);

  async function requestSuggestion() {
    if (!draft) return;
    const isLatest = guard.begin();
    const scope = commitMessageScope(draft);
    edited.current = false;
    setSuggestion("generating");
    const { message, error } = await oruDesktop.git
      .generateCommitMessage({ force: lastSuggestion.current?.scope === scope, ...contentOf(draft) })
      .catch(() => ({ message: null, error: "generation-failed" }) as const);
    if (!isLatest() || !isActiveCheckout(checkout)) return;
    setSuggestion(error ?? "idle");
    if (message || !error) lastSuggestion.current = message ? { scope, message } : null;
    if (!message || edited.current) return;
    forgetMessage(checkout.root);
    setDraft((open) => (open && commitMessageScope(open) === scope ? { ...open, message } : open));
  }

  function close() {
    if (!draft) return;
    // A suggestion comes back by itself, but for these changes only.
    const { message } = draft;
    const isSuggested = message === lastSuggestion.current?.message;
    if (isSuggested) lastSuggestion.current = { scope: commitMessageScope(draft), message };
    // What is kept stays, also when a suggestion is still on its way.
    edited.current = !isSuggested && message !== "";
    keep(draft, edited.current ? message : "");
    setDraft(null);
  }

  function submit() {
    const message = draft?.message.trim();
    if (!draft || !status || !message || !commitDialogHasContent(draft)) return;
    // A suggestion that is still on its way describes changes that are about to be committed.
    guard.begin();
    if (suggestion === "generating") setSuggestion("idle");
    lastSuggestion.current = null;
    keep(draft, message);
    setDraft(null);
    noteAnswered();
    void run(draft.pushAfter ? "commitPush" : "commit", async () => {
      const committed = await commitChanges(checkout, { message, ...contentOf(draft) }, showsIndex);
      // While the hooks ran, the next one may have been typed, and its files chosen.
      if (readMessage(checkout.root) === message) forgetMessage(checkout.root);
      const isLeft = (file: string) => !draft.chosenNewFiles.includes(file);
      keepNewFiles(checkout.root, readNewFiles(checkout.root).filter(isLeft));
      return finishCommit(checkout, committed, draft.pushAfter);
    });
  }

  return {
    draft,
    /** How many of its files have staged changes that the view doesn't show: a commit by path takes the whole file. */
    stagedAlong: showsIndex ? 0 : (draft?.paths ?? []).filter((path) => isStaged(gitFiles, path)).length,
    changedSince: draft ? changedSince(draft, shown) : [],
    suggestion,
    open,
    close,
    type,
    toggleNewFile,
    requestSuggestion,
    submit,
  };
}

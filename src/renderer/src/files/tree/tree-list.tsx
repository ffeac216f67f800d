/*
 * Draws the file tree as a virtual list, from the flat rows that visibleRows makes of the root and
 * the toggled folders. Clicks and keys change the toggled set or the cursor's path, and the rows
 * and the cursor's index are derived from these again. Activating a file opens its preview;
 * activating a folder flips it and tells the owner, who may have to read further down.
 */
import { TreeRow } from "@renderer/kit/tree-row";
import { useAppStore } from "@renderer/store/app-store";
import { openFilePreview } from "@renderer/store/interface/open-file-preview";
import type { FileTreeNode } from "@shared/files/types";
import { File, Folder, FolderOpen } from "lucide-react";
import { type KeyboardEvent, useMemo, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { VList, type VListHandle } from "virtua";
import { GitStatusBadge } from "./git-status-badge";
import { keyStep, type VisibleRow, visibleRows } from "./tree-rows";
import type { GitState } from "./use-file-tree";

const USUAL_ROW_HEIGHT = 28;

function iconOf({ expanded }: VisibleRow) {
  // Files have no expanded state at all, so undefined must be told apart from false, a closed
  // folder.
  if (expanded === undefined) return File;
  return expanded ? FolderOpen : Folder;
}

interface TreeListProps {
  root: FileTreeNode;
  git: GitState;
  label: string;
  onToggle(folder: FileTreeNode): void;
}

/** Draws only the rows in sight. It is one stop for Tab; the arrow keys move inside it. */
export function TreeList({ root, git, label, onToggle }: TreeListProps) {
  const { gitStatus, gitPrefix } = git;
  const shownPath = useAppStore((state) => state.previewTarget?.path);
  // Holds departures from the default, not open folders: "src" in the set is closed, "src/files"
  // in it is open.
  const [toggled, setToggled] = useState<ReadonlySet<string>>(new Set());
  const [cursorPath, setCursorPath] = useState<string>();
  const list = useRef<VListHandle>(null);
  const cursorRow = useRef<HTMLButtonElement>(null);
  const rows = useMemo(() => visibleRows(root, toggled), [root, toggled]);
  const statusByPath = useMemo(() => new Map(Object.entries(gitStatus)), [gitStatus]);
  // Kept as a path, because indexes shift when folders open or close. If the row is gone, or none
  // was chosen yet, findIndex gives -1 and the first row becomes the stop for Tab.
  const cursor = useMemo(() => {
    const index = rows.findIndex(({ node }) => node.path === cursorPath);
    return Math.max(index, 0);
  }, [rows, cursorPath]);

  function activate(node: FileTreeNode) {
    if (node.type === "file") return void openFilePreview(node);
    const next = new Set(toggled);
    // delete() returns false for a path that wasn't in the set, and then it is added. The set is a
    // copy, since the rows are only computed again for a new object.
    if (!next.delete(node.relativePath)) next.add(node.relativePath);
    setToggled(next);
    onToggle(node);
  }

  function onKeyDown(event: KeyboardEvent, node: FileTreeNode) {
    // With Alt, Ctrl or Cmd held, the key isn't handled here.
    const step = event.altKey || event.ctrlKey || event.metaKey ? null : keyStep(rows, cursor, event.key);
    if (step === null) return;
    event.preventDefault();
    if (step === "toggle") return activate(node);
    // The new row must be rendered and hold the ref before it can be focused; keepMounted draws it
    // even when out of sight. The focus call doesn't scroll, so that the list alone moves, and no
    // further than needed.
    flushSync(() => setCursorPath(rows[step]?.node.path));
    cursorRow.current?.focus({ preventScroll: true });
    list.current?.scrollToIndex(step, { align: "nearest" });
  }

  if (rows.length === 0) return null;
  return (
    <VList
      ref={list}
      role="tree"
      aria-label={label}
      className="scroll min-h-0 flex-1 pb-2 pl-2 [scrollbar-gutter:stable]"
      data={rows}
      itemSize={USUAL_ROW_HEIGHT}
      keepMounted={[cursor]}
    >
      {(row, index) => {
        const { node, depth, expanded } = row;
        // The status map counts from the repository's root: with the prefix "app/", the row
        // "src/a.ts" is looked up as "app/src/a.ts". Folders get no badge.
        const status = node.type === "file" && statusByPath.get(gitPrefix + node.relativePath);
        return (
          <TreeRow
            key={node.path}
            ref={index === cursor ? cursorRow : undefined}
            // The list turns the pointer off for a moment after each scroll, and would lose a quick click.
            className="pointer-events-auto"
            role="treeitem"
            aria-level={depth + 1}
            tabIndex={index === cursor ? 0 : -1}
            depth={depth}
            expanded={expanded}
            icon={iconOf(row)}
            label={node.name}
            current={node.path === shownPath}
            onClick={() => activate(node)}
            onFocus={() => setCursorPath(node.path)}
            onKeyDown={(event) => onKeyDown(event, node)}
          >
            {status && <GitStatusBadge status={status} />}
          </TreeRow>
        );
      }}
    </VList>
  );
}

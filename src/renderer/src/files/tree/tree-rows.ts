import type { FileTreeNode } from "@shared/files/types";

export interface VisibleRow {
  node: FileTreeNode;
  /** 0 for the root's children. */
  depth: number;
  /** Folders only. */
  expanded: boolean | undefined;
}

/** The tree as a list. Top folders are open and deeper ones closed, unless their relative path is in `toggled`. */
export function visibleRows(root: FileTreeNode, toggled: ReadonlySet<string>): VisibleRow[] {
  const rows: VisibleRow[] = [];
  function addChildren(folder: FileTreeNode, depth: number): void {
    for (const node of folder.children ?? []) {
      const expanded = node.type === "file" ? undefined : (depth === 0) !== toggled.has(node.relativePath);
      rows.push({ node, depth, expanded });
      if (expanded) addChildren(node, depth + 1);
    }
  }
  addChildren(root, 0);
  return rows;
}

/** What a key does on a row: it leads to another row, or opens or closes this one. Null for other keys. */
export function keyStep(rows: readonly VisibleRow[], index: number, key: string): number | "toggle" | null {
  const { depth = 0, expanded } = rows[index] ?? {};
  switch (key) {
    case "ArrowDown":
      return Math.min(index + 1, rows.length - 1);
    case "ArrowUp":
      return Math.max(index - 1, 0);
    case "Home":
      return 0;
    case "End":
      return rows.length - 1;
    case "ArrowRight":
      if (expanded === false) return "toggle";
      return rows[index + 1]?.depth === depth + 1 ? index + 1 : index;
    case "ArrowLeft":
      if (expanded) return "toggle";
      return depth === 0 ? index : rows.findLastIndex((row, at) => at < index && row.depth < depth);
    default:
      return null;
  }
}

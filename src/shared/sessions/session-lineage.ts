import { pathGroupKey } from "@shared/files/path-compare";
import type { SessionSummary } from "./types";

export interface LineageRecord extends SessionSummary {
  /** The session file this one was forked from. */
  parentPath: string | null;
}

export interface LineageNode extends LineageRecord {
  children: LineageNode[];
}

/** The forest of forks. A session whose parent is not among the records is a root. */
export function buildLineageTree(
  records: readonly LineageRecord[],
  caseInsensitive?: boolean,
): LineageNode[] {
  const keyOf = (path: string) => pathGroupKey(path, caseInsensitive);
  const nodes = new Map<string, LineageNode>(
    records.map((record) => [keyOf(record.path), { ...record, children: [] }]),
  );
  const roots: LineageNode[] = [];
  for (const node of nodes.values()) {
    const parent = node.parentPath ? nodes.get(keyOf(node.parentPath)) : undefined;
    if (parent && parent !== node) parent.children.push(node);
    else roots.push(node);
  }
  return roots;
}

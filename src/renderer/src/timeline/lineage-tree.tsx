/*
 * Shows the sessions and their forks as one scrolling list. The nested nodes are flattened to rows
 * that carry their depth, which comes back as left padding, so the virtual list can work on a flat
 * array of equal heights. When the position of the current session changes, the list scrolls to
 * it.
 */
import { Row } from "@renderer/kit/row";
import { getSessionTitle } from "@renderer/sessions/session-title";
import type { LineageNode } from "@shared/sessions/session-lineage";
import { GitBranch } from "lucide-react";
import { useEffect, useId, useMemo, useRef } from "react";
import { useTranslation } from "react-i18next";
import { VList, type VListHandle } from "virtua";

/**
 * The list's item size, the row's minimum height and the height of the box all use this value and
 * must agree. Three sessions make a box of 84px, twenty make one of 10.5 × 28 = 294px.
 */
const ROW_HEIGHT_PX = 28;
/** The tree can hold thousands; it scrolls by itself, so that the timeline below stays in reach. */
const ROWS_IN_VIEW = 10.5;
/**
 * Depth 3 is padded by 3 × 14 + 8 = 50px; the cap of 60% leaves deep rows room for their label.
 */
const INDENT_PX = 14;
const PADDING_PX = 8;

/**
 * Depth first, parents before children: A with the fork B, followed by C, gives A at 0, B at 1 and
 * C at 0.
 */
function flatten(nodes: LineageNode[], depth = 0): { node: LineageNode; depth: number }[] {
  return nodes.flatMap((node) => [{ node, depth }, ...flatten(node.children, depth + 1)]);
}

interface LineageTreeProps {
  nodes: LineageNode[];
  currentPath: string | null | undefined;
  /** In its own project: the tree spans all of them. */
  onOpen(session: LineageNode): void;
}

/** Every session, with its forks under it. */
export function LineageTree({ nodes, currentPath, onOpen }: LineageTreeProps) {
  const { t } = useTranslation();
  const captionId = useId();
  const listRef = useRef<VListHandle>(null);
  const rows = useMemo(() => flatten(nodes), [nodes]);
  const currentIndex = rows.findIndex(({ node }) => node.path === currentPath);

  // Depends on the index, not on the rows, so a reload that leaves the current session in its
  // place doesn't disturb the scroll position. The index is -1 while no row matches.
  useEffect(() => {
    if (currentIndex >= 0) listRef.current?.scrollToIndex(currentIndex, { align: "center" });
  }, [currentIndex]);

  return (
    <nav aria-labelledby={captionId} className="-mx-2 mt-4">
      <h2 id={captionId} className="small quiet mb-1 px-2">
        {t("timeline.sessionTreeHeading")}
      </h2>
      <VList
        ref={listRef}
        data={rows}
        itemSize={ROW_HEIGHT_PX}
        className="scroll overscroll-auto"
        style={{ height: Math.min(rows.length, ROWS_IN_VIEW) * ROW_HEIGHT_PX }}
      >
        {({ node, depth }) => (
          <Row
            key={node.path}
            icon={GitBranch}
            label={getSessionTitle(node.name, node.sessionId, node.preview)}
            current={node.path === currentPath}
            style={{
              minHeight: ROW_HEIGHT_PX,
              paddingBlock: 0,
              paddingLeft: `min(${depth * INDENT_PX + PADDING_PX}px, 60%)`,
            }}
            onClick={() => onOpen(node)}
          />
        )}
      </VList>
    </nav>
  );
}

import { blockToNode, createExtension } from "@blocknote/core";
import { HistoryExtension } from "@blocknote/core/extensions";
import { commonPlaces } from "@shared/util/common-places";
import type { PageEditor, PartialEditorBlock } from "./editor-schema";

type PageNode = PageEditor["prosemirrorState"]["doc"];

/** A text without a document has new ids each time. */
const keyOf = (hasIds: boolean) => (node: PageNode) =>
  JSON.stringify(node, (name, value) => (name === "id" && !hasIds ? undefined : value));

function idsIn(nodes: readonly PageNode[]): Set<string> {
  const ids = new Set<string>();
  for (const node of nodes) {
    if (node.attrs.id) ids.add(node.attrs.id);
    node.descendants(({ attrs }) => void (attrs.id && ids.add(attrs.id)));
  }
  return ids;
}

/** Has a running editor go on with what somebody else has made of the text, so that the user can still undo what they did before. */
export const newerText = createExtension(({ editor }) => {
  /** The blocks that others have written meanwhile. */
  const theirs = new Set<string>();
  return {
    key: "newer-text",
    mount() {
      const history = editor.getExtension(HistoryExtension);
      if (!history) return;
      const { undoCommand } = history;
      /** With the lines around it, undo would take out one that somebody else has put between them. */
      const undoOwn: typeof undoCommand = (state, dispatch, view) =>
        undoCommand(
          state,
          dispatch &&
            ((transaction) => {
              const left = idsIn([transaction.doc]);
              const gone = Array.from(idsIn([transaction.before])).filter((id) => !left.has(id));
              if (!gone.some((id) => theirs.has(id))) dispatch(transaction);
            }),
          view,
        );
      Object.assign(history, { undoCommand: undoOwn });
    },
    /** Replaces only the blocks that differ, outside of the history. */
    take(blocks: PartialEditorBlock[], hasIds: boolean): void {
      const lines = blocks.length > 0 ? blocks : [{ type: "paragraph" } as const];
      const next = lines.map((block) => blockToNode(block, editor.pmSchema));
      editor.transact((transaction) => {
        const old = transaction.doc.firstChild?.children ?? [];
        const same = commonPlaces(old.map(keyOf(hasIds)), next.map(keyOf(hasIds)));
        let [end, nextEnd] = [old.length, next.length];
        let to = transaction.doc.content.size - 1;
        // From the last one up, so that the places above stay what they are.
        for (const [place, nextPlace] of [...same.toReversed(), [-1, -1] as const]) {
          const from = old.slice(place + 1, end).reduce((start, { nodeSize }) => start - nodeSize, to);
          const newer = next.slice(nextPlace + 1, nextEnd);
          if (from < to || newer.length > 0) transaction.replaceWith(from, to, newer);
          for (const id of idsIn(newer)) theirs.add(id);
          to = from - (old[place]?.nodeSize ?? 0);
          [end, nextEnd] = [place, nextPlace];
        }
        transaction.setMeta("addToHistory", false);
      });
    },
  };
});

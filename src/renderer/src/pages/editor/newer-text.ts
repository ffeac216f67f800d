import { blockToNode, createExtension } from "@blocknote/core";
import { HistoryExtension } from "@blocknote/core/extensions";
import { commonPlaces } from "@shared/util/common-places";
import type { PageEditor, PartialEditorBlock } from "./editor-schema";

type PageNode = PageEditor["prosemirrorState"]["doc"];
type Transaction = PageEditor["prosemirrorState"]["tr"];

/** A text without a document has new ids each time. */
const keyOf = (hasIds: boolean) => (node: PageNode) =>
  JSON.stringify(node, (name, value) => (name === "id" && !hasIds ? undefined : value));

/** Each with its own words, without the blocks below it. */
function wordsIn(nodes: readonly PageNode[]): Map<string, PageNode | null> {
  const words = new Map<string, PageNode | null>();
  const add = ({ attrs, firstChild }: PageNode) => void (attrs.id && words.set(attrs.id, firstChild));
  for (const node of nodes) {
    add(node);
    node.descendants(add);
  }
  return words;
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
      /** It would take out a line that somebody else has put between others, or their words in one that was moved. */
      function takesTheirs({ before, doc, mapping }: Transaction): boolean {
        const left = wordsIn([doc]);
        let isTaken = false;
        before.descendants(({ attrs: { id }, firstChild }, place) => {
          const isReplaced = theirs.has(id) && mapping.mapResult(place).deletedAfter;
          if (isReplaced && !(firstChild && left.get(id)?.eq(firstChild))) isTaken = true;
        });
        return isTaken;
      }
      const undoOwn: typeof undoCommand = (state, dispatch, view) =>
        undoCommand(
          state,
          dispatch && ((transaction) => !takesTheirs(transaction) && dispatch(transaction)),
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
          for (const id of wordsIn(newer).keys()) theirs.add(id);
          to = from - (old[place]?.nodeSize ?? 0);
          [end, nextEnd] = [place, nextPlace];
        }
        transaction.setMeta("addToHistory", false);
      });
    },
  };
});

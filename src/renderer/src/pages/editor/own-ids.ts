import type { PageEditor } from "./editor-schema";

/** Words that are dragged out of a line take its id along, and what stays of it has that, too. No page can be saved with both. */
export function giveOwnIds(editor: PageEditor): void {
  editor.transact((transaction) => {
    const known = new Set<string>();
    transaction.doc.descendants(({ type, attrs: { id } }, position) => {
      if (type.name !== "blockContainer") return;
      if (known.has(id))
        transaction.setNodeAttribute(position, "id", crypto.randomUUID()).setMeta("addToHistory", false);
      known.add(id);
    });
  });
}

import { createExtension } from "@blocknote/core";
import { addressesIn, addressIn, hrefOf } from "@shared/util/web-address";
import type { PageEditor } from "./editor-schema";

type PageNode = PageEditor["prosemirrorState"]["doc"];

/** The links of a part of the page, and the addresses there, which are to be such. */
function linksWithin(doc: PageNode, from: number, to: number) {
  const links: { start: number; end: number; words: string; href: string }[] = [];
  const addresses: { start: number; end: number; href: string }[] = [];
  // With what stands right beside the part.
  doc.nodesBetween(Math.max(from - 1, 0), Math.min(to + 1, doc.content.size), (node, at) => {
    const href = node.marks.find(({ type }) => type.name === "link")?.attrs.href;
    if (href) links.push({ start: at, end: at + node.nodeSize, words: node.text ?? "", href });
    if (!node.isTextblock || node.type.spec.code) return;
    for (const { start: index, address } of addressesIn(node.textBetween(0, node.content.size, "", "\n"))) {
      const start = at + 1 + index;
      const end = start + address.length;
      const isCode = doc.rangeHasMark(start, end, doc.type.schema.mark("code"));
      if (start <= to && end >= from && !isCode) addresses.push({ start, end, href: hrefOf(address) });
    }
  });
  return { links, addresses };
}

/**
 * An address of the web leads to what it says, typed, pasted or corrected. All other links are the user's: by itself, the library
 * takes "README.md" for a site, and the words of a pasted link for its address.
 */
export const typedLinks = createExtension(({ editor }) => ({
  key: "typed-links",
  mount() {
    const { _tiptapEditor: view } = editor;
    view.unregisterPlugin(["autolink", "handlePasteLink"]);
    function follow({ transaction }: { transaction: typeof view.state.tr }) {
      const part = transaction.changedRange();
      const isOnPurpose = transaction.steps.some((step) => "mark" in step);
      // Undo brings links back as they were, and an input method must not be interrupted.
      if (!part || isOnPurpose || transaction.getMeta("history$") || transaction.getMeta("composition"))
        return;
      // Somebody else has written it.
      if (transaction.getMeta("addToHistory") === false) return;
      const { tr, schema, doc } = view.state;
      const { type } = schema.mark("link");
      const back = transaction.mapping.invert();
      const old = linksWithin(transaction.before, back.map(part.from, -1), back.map(part.to)).links;
      const { links, addresses } = linksWithin(doc, part.from, part.to);
      for (const { start, end, words, href } of links) {
        const before = old.find((link) => link.href === href)?.words ?? words;
        if (before !== words && addressIn(before) === before) tr.removeMark(start, end, type);
      }
      for (const { start, end, href } of addresses)
        if (!tr.doc.rangeHasMark(end - 1, end, type)) tr.addMark(start, end, type.create({ href }));
      // One step to undo, together with the typing.
      if (tr.steps.length > 0) view.view.dispatch(tr.setMeta("appendedTransaction", transaction));
    }
    view.on("update", follow);
    return () => view.off("update", follow);
  },
}));

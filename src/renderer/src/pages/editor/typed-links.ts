import { createExtension } from "@blocknote/core";
import { addressesIn, addressIn } from "@renderer/markdown/web-address";
import { isSafeHref } from "@shared/content/page-document";
import type { PageEditor } from "./editor-schema";

type PageNode = PageEditor["prosemirrorState"]["doc"];

interface Link {
  start: number;
  end: number;
  words: string;
  href: string;
}

function linksWithin(doc: PageNode, from: number, to: number): Link[] {
  const links: Link[] = [];
  doc.nodesBetween(from, to, ({ marks, nodeSize, text = "" }, start) => {
    const link = marks.find(({ type }) => type.name === "link");
    if (link) links.push({ start, end: start + nodeSize, words: text, href: link.attrs.href });
  });
  return links;
}

/** What is to be a link by its words, whether it is one or not. */
function addressesWithin(doc: PageNode, from: number, to: number): Link[] {
  const addresses: Link[] = [];
  doc.nodesBetween(from, to, (line, at) => {
    if (!line.isTextblock || line.type.spec.code) return;
    const written = line.textBetween(0, line.content.size, "", "\n");
    for (const { start: index, address: words } of addressesIn(written)) {
      const href = /^www/i.test(words) ? `https://${words}` : words;
      const [start, end] = [at + 1 + index, at + 1 + index + words.length];
      if (start < to && end > from && isSafeHref(href)) addresses.push({ start, end, words, href });
    }
  });
  return addresses;
}

/** Where the documents differ, with the signs beside it. */
function changedPart(before: PageNode, doc: PageNode) {
  const start = before.content.findDiffStart(doc.content);
  const ends = before.content.findDiffEnd(doc.content);
  if (start === null || !ends) return null;
  const from = Math.max(start - 1, 0);
  const endIn = ({ content }: PageNode, end: number) => Math.min(Math.max(start, end) + 1, content.size);
  return { from, oldTo: endIn(before, ends.a), to: endIn(doc, ends.b) };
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
      const isOnPurpose = transaction.steps.some((step) => "mark" in step);
      // Undo brings links back as they were, and an input method must not be interrupted.
      if (isOnPurpose || transaction.getMeta("history$") || transaction.getMeta("composition")) return;
      const { tr, schema, doc } = view.state;
      const part = changedPart(transaction.before, doc);
      if (!part) return;
      const old = linksWithin(transaction.before, part.from, part.oldTo);
      const links = linksWithin(doc, part.from, part.to);
      const corrected = links.filter(({ words, href }) => {
        const same = old.filter((link) => link.href === href);
        return (
          same.some((link) => addressIn(link.words) === link.words) &&
          !same.some((link) => link.words === words)
        );
      });
      for (const { start, end } of corrected) tr.removeMark(start, end, schema.marks.link);
      for (const { start, end, href } of addressesWithin(doc, part.from, part.to)) {
        const isLinked = links.some(
          (link) => link.start <= start && link.end >= end && !corrected.includes(link),
        );
        if (isLinked || doc.rangeHasMark(start, end, schema.mark("code"))) continue;
        tr.addMark(start, end, schema.mark("link", { href }));
      }
      // One step to undo, together with the typing.
      if (tr.steps.length > 0) view.view.dispatch(tr.setMeta("appendedTransaction", transaction));
    }
    view.on("update", follow);
    return () => view.off("update", follow);
  },
}));

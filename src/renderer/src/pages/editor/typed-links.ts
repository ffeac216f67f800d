import { createExtension } from "@blocknote/core";

/** What follows an address in a sentence; a closing bracket may belong to it, as in "/Horta_(Azores)". */
const PUNCTUATION = /(?:[,;:!?"'\]]|(?<!\([^\s()]*)\))+$/;
/** The names of files that could be those of a site, too. */
const FILE = /^(?:[^\s/:@]+\.(?:md|py|sh)|(?:main|lib|mod|build)\.rs)$/i;
const MAIL_AS_SITE = /^https:\/\/(?=[^\s/@]+@[^\s/@]+$)/;

/** What is a link in words that the editor has linked as one: it goes on in the next line, for which the address has a mark. */
function linksIn(words: string, href: string): { start: number; end: number; href: string }[] {
  const isWritten = href.replaceAll("\ufffc", "\n").endsWith(words);
  if (!isWritten) return [{ start: 0, end: words.length, href }];
  const protocol = href.slice(0, href.length - words.length);
  return Array.from(words.matchAll(/.+/g)).flatMap(({ 0: line, index: start }) => {
    const address = line.replace(PUNCTUATION, "");
    if (FILE.test(address)) return [];
    if (start > 0 && !/^https?:/.test(address)) return [];
    return [{ start, end: start + address.length, href: (start > 0 ? "" : protocol) + address }];
  });
}

/** Corrects new links, which reach too far, or lead to a site in place of a mail. */
export const typedLinks = createExtension(({ editor }) => ({
  key: "typed-links",
  mount() {
    const { _tiptapEditor: view } = editor;
    type Change = typeof view.state.tr;
    function correct({
      transaction,
      appendedTransactions,
    }: {
      transaction: Change;
      appendedTransactions: Change[];
    }) {
      // Undo and redo bring links back as they were. A correction of those would end both at this step.
      if (transaction.getMeta("history$")) return;
      const steps = [transaction, ...appendedTransactions].flatMap((part) => part.steps);
      for (const step of steps.filter((each) => "mark" in each)) {
        const { stepType, mark, from, to } = step.toJSON();
        if (stepType !== "addMark" || mark.type !== "link") continue;
        const { tr, schema, doc } = view.state;
        tr.removeMark(from, to, schema.marks.link);
        const words = doc.textBetween(from, to, "", "\n").trimEnd();
        for (const { start, end, href } of linksIn(words, mark.attrs.href)) {
          const link = schema.mark("link", { href: href.replace(MAIL_AS_SITE, "mailto:") });
          tr.addMark(from + start, from + end, link);
        }
        // One step to undo, together with the typing.
        if (!tr.doc.eq(doc)) view.view.dispatch(tr.setMeta("appendedTransaction", transaction));
      }
    }
    view.on("update", correct);
    return () => view.off("update", correct);
  },
}));

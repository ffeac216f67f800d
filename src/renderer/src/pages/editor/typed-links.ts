import { createExtension } from "@blocknote/core";

/** What follows an address in a sentence; a closing bracket may belong to it, as in "/Horta_(Azores)". */
const PUNCTUATION = /(?:[,;:!?"'\]]|(?<!\([^\s()]*)\))+$/;
const MAIL_AS_SITE = /^https:\/\/(?=[^\s/@]+@[^\s/@]+$)/;

/** Corrects new links: the editor takes a comma for the end of an address, and that of a mail for a site. */
export const typedLinks = createExtension(({ editor }) => ({
  key: "typed-links",
  mount() {
    const { _tiptapEditor: view } = editor;
    function correct(change: {
      transaction: typeof view.state.tr;
      appendedTransactions: (typeof view.state.tr)[];
    }) {
      const { transaction, appendedTransactions } = change;
      // Undo and redo bring links back as they were. A correction of those would end both at this step.
      if (transaction.getMeta("history$")) return;
      for (const step of [transaction, ...appendedTransactions].flatMap(({ steps }) => steps)) {
        const { stepType, mark, from, to } = step.toJSON();
        if (stepType !== "addMark" || mark.type !== "link") continue;
        const { href } = mark.attrs;
        const words = view.state.doc.textBetween(from, to);
        const surplus = href.endsWith(words) ? (PUNCTUATION.exec(words)?.[0].length ?? 0) : 0;
        const address = href.slice(0, href.length - surplus).replace(MAIL_AS_SITE, "mailto:");
        if (address === href) continue;
        const link = view.schema.marks.link?.create({ href: address });
        if (!link) continue;
        const correction = view.state.tr.removeMark(from, to, link.type).addMark(from, to - surplus, link);
        // One step to undo, together with the typing.
        view.view.dispatch(correction.setMeta("appendedTransaction", transaction));
      }
    }
    view.on("update", correct);
    return () => view.off("update", correct);
  },
}));

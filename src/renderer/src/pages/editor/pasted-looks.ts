/*
 * Walks through the whole page in one transaction, and clears each text colour, background colour
 * and code language that the page's own schema rejects.
 */
import { blockProps, textStyles } from "@shared/content/page-document";
import type { PageEditor } from "./editor-schema";

const MARKS = { textColor: textStyles.shape.textColor, backgroundColor: textStyles.shape.backgroundColor };
const { textColor, backgroundColor, language } = blockProps.codeBlock.shape;
const ATTRIBUTES = { textColor, backgroundColor, language };

function isRefused<Name extends string>(
  rules: Record<Name, { safeParse(value: unknown): { success: boolean } }>,
  name: string,
  value: unknown,
): name is Name {
  // A name without a rule is never refused, so bold marks and other attributes pass untouched.
  return Object.hasOwn(rules, name) && !rules[name as Name].safeParse(value).success;
}

/** Takes away the colours and languages that pages don't have, so that a pasted text looks as it will be saved. */
export function dropForeignLooks(editor: PageEditor): void {
  editor.transact((transaction) => {
    // Removing a mark or setting an attribute leaves the size of a node as it was. The positions
    // of this walk therefore stay right while the transaction changes the document.
    transaction.doc.descendants((node, start) => {
      for (const mark of node.marks) {
        if (isRefused(MARKS, mark.type.name, mark.attrs.stringValue)) {
          transaction.removeMark(start, start + node.nodeSize, mark);
        }
      }
      for (const [name, value] of Object.entries(node.attrs)) {
        if (isRefused(ATTRIBUTES, name, value)) {
          transaction.setNodeAttribute(start, name, name === "language" ? "" : "default");
        }
      }
    });
  });
}

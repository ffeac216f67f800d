import { createReactInlineContentSpec } from "@blocknote/react";
import { referenceURL, type ShownReference, validReference } from "@shared/content/workspace-references";
import { referenceText } from "@shared/markdown/written-text";
import { createContext, use } from "react";
import { ReferenceChip } from "./reference-chip";

/** Whether the page around a reference may be changed now. */
export const EditableContext = createContext(false);

/** Pages, sections and files have a label of their own. Only its chip on the page knows the name of a record. */
export function copiedName(props: { label?: string }, page: HTMLElement | undefined): string {
  const isRecord = validReference(props, true) && props.authority === "zol";
  const chip = isRecord ? page?.querySelector(`[data-names="${referenceURL(props)}"]`) : null;
  return chip?.textContent ?? props.label ?? "";
}

/** A reference inside a text, as one item that the cursor passes in one step. */
export const referenceSpec = createReactInlineContentSpec(
  {
    type: "reference",
    content: "none",
    propSchema: {
      authority: { default: "workspace-content", values: ["workspace-content", "zol"] },
      authorityId: { default: "" },
      entity: { default: "" },
      workspaceId: { default: "" },
      itemId: { default: "" },
      targetKind: { default: "page", values: ["page", "file", "section", "block", "record"] },
      blockId: { default: "" },
      revision: { default: 0 },
      label: { default: "" },
      view: { default: "inline", values: ["inline", "card", "embed"] },
    },
  },
  {
    render({ inlineContent: { props }, updateInlineContent, editor }) {
      const editable = use(EditableContext);
      // What was pasted may name nothing.
      if (!validReference(props, true)) return <span>{props.label}</span>;
      return (
        <ReferenceChip
          reference={props}
          editable={editable}
          update={(changed: ShownReference) => {
            updateInlineContent({ type: "reference", props: { authorityId: "", entity: "", ...changed } });
            // The button of its menu has the keyboard until then, and would take the next words.
            editor.focus();
          }}
        />
      );
    },
    toExternalHTML({ inlineContent: { props }, editor }) {
      const hasLabel = validReference(props, true) && props.authority !== "zol";
      return <span>{hasLabel ? referenceText(props) : copiedName(props, editor.domElement)}</span>;
    },
  },
);

import { createReactInlineContentSpec } from "@blocknote/react";
import { type ShownReference, validReference } from "@shared/content/workspace-references";
import { referenceText } from "@shared/markdown/written-text";
import { createContext, use } from "react";
import { ReferenceChip } from "./reference-chip";

/** Whether the page around a reference may be changed now. */
export const EditableContext = createContext(false);

/** What a mention's chip on the page says: the stored label may be an older name, or none. */
export function copiedName(props: { label?: string }, page: HTMLElement | undefined): string {
  if (!validReference(props, true)) return props.label ?? "";
  // While it leads nowhere, each chip says its own label.
  const chip = page?.querySelector(`[data-names="${CSS.escape(referenceText(props))}"]`);
  return chip?.textContent ?? props.label;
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
      const label = copiedName(props, editor.domElement);
      const hasAddress = validReference(props, true) && props.authority !== "zol";
      return <span>{hasAddress ? referenceText({ ...props, label }) : label}</span>;
    },
  },
);

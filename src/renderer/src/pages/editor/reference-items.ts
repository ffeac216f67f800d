import type { DefaultReactSuggestionItem } from "@blocknote/react";
import type { ReferenceMatch } from "@shared/content/types";
import { type ContentReference, shownInline } from "@shared/content/workspace-references";
import type { TextKey, Translate } from "@shared/i18n/translate";
import type { PageEditor } from "./editor-schema";

const KIND_TEXTS: Record<ContentReference["targetKind"], TextKey> = {
  page: "contentReferences.page",
  file: "contentReferences.file",
  section: "contentReferences.section",
  block: "contentReferences.block",
  record: "zol.zolSource",
};

/** At the cursor, with a space after it to go on from. */
export function insertReference(editor: PageEditor, reference: ContentReference, label: string): void {
  const props = { authorityId: "", entity: "", ...shownInline(reference, label) };
  editor.insertInlineContent([{ type: "reference", props }, " "], { updateSelection: true });
}

/** The menu tells its rows apart by their titles. Of two that are alike, it would go on showing one for other words. */
function distinctTitle({ label }: ReferenceMatch, index: number, matches: ReferenceMatch[]): string {
  const alike = matches.slice(0, index).filter((match) => match.label === label);
  return label + "\u200b".repeat(alike.length);
}

/** What the menu of "@" offers for the typed words. */
export async function referenceItems(
  editor: PageEditor,
  workspaceId: string,
  scope: "local" | "all",
  query: string,
  t: Translate,
): Promise<DefaultReactSuggestionItem[]> {
  const reply = await oruDesktop.content.searchReferences({ workspaceId, scope, query }).catch(() => null);
  if (!reply?.ok) return [{ title: t("contentReferences.searchFailed"), onItemClick() {} }];
  return reply.value.map((match, index, matches) => ({
    title: distinctTitle(match, index, matches),
    subtext: [match.workspaceName, t(KIND_TEXTS[match.reference.targetKind]), match.breadcrumb]
      .filter(Boolean)
      .join(" · "),
    onItemClick() {
      // The chip of a record shows the record's own title.
      insertReference(editor, match.reference, match.reference.authority === "zol" ? "" : match.label);
    },
  }));
}

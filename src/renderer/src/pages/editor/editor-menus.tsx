import { filterSuggestionItems, SuggestionMenu } from "@blocknote/core/extensions";
import {
  FormattingToolbarController,
  getDefaultReactSlashMenuItems,
  SuggestionMenuController,
  useExtensionState,
} from "@blocknote/react";
import { useCallback, useEffect } from "react";
import { useTranslation } from "react-i18next";
import { BlockHandle } from "./block-handle";
import type { PageEditor } from "./editor-schema";
import { LineToolbar } from "./line-toolbar";
import { referenceItems } from "./reference-items";
import { useMenuEnter } from "./use-menu-enter";
import { useMenuEscape } from "./use-menu-escape";

interface EditorMenusProps {
  editor: PageEditor;
  workspaceId: string;
  searchesAll: boolean;
}

/** Each item also has a key, which the published type leaves out. */
const isEmoji = (item: object) => "key" in item && item.key === "emoji";

/** Elsewhere the sign is part of what the user writes, as in a date, "km/h" or the address of a mail. */
const opensBehind =
  (text: RegExp) =>
  ({ selection: { $from } }: { selection: PageEditor["prosemirrorState"]["selection"] }) =>
    !$from.parent.type.spec.code && text.test($from.parent.textBetween(0, $from.parentOffset, null, "\n"));

const opensBlocks = opensBehind(/(^|\s)$/);
// Chinese is written without spaces.
const opensReferences = opensBehind(/(^|[^\p{Lu}\p{Ll}\p{N}])$/u);

/** The menus tell with this attribute whether they are open, but a text box must not have it. */
function useAllowedAttributes(editor: PageEditor): void {
  useEffect(() => {
    const { domElement } = editor;
    if (!domElement) return;
    const drop = new MutationObserver(() => domElement.removeAttribute("aria-expanded"));
    drop.observe(domElement, { attributeFilter: ["aria-expanded"] });
    return () => drop.disconnect();
  }, [editor]);
}

/** Under "/" the kinds of blocks, and under "@" what the page can refer to. */
export function EditorMenus({ editor, workspaceId, searchesAll }: EditorMenusProps) {
  const { t } = useTranslation();
  const menu = useExtensionState(SuggestionMenu, { editor });
  const isOpen = menu?.show === true;
  /** With a space behind it, the sign stands for itself, as in "1 / 2". */
  const isOver = isOpen && menu.query.startsWith(" ");
  useEffect(() => {
    if (isOver) editor.getExtension(SuggestionMenu)?.closeMenu();
  }, [editor, isOver]);
  useAllowedAttributes(editor);
  useMenuEscape(editor, isOpen);
  const keepAnswer = useMenuEnter(editor, isOpen);
  // The menu asks again whenever it is given another function.
  const blocks = useCallback(
    async (query: string) => {
      const items = getDefaultReactSlashMenuItems(editor).filter((item) => !isEmoji(item));
      return keepAnswer(query, filterSuggestionItems(items, query));
    },
    [editor, keepAnswer],
  );
  const references = useCallback(
    async (query: string) =>
      keepAnswer(query, await referenceItems(editor, workspaceId, searchesAll ? "all" : "local", query, t)),
    [editor, workspaceId, searchesAll, t, keepAnswer],
  );
  return (
    <>
      <FormattingToolbarController formattingToolbar={LineToolbar} />
      <BlockHandle />
      <SuggestionMenuController triggerCharacter="/" getItems={blocks} shouldOpen={opensBlocks} />
      <SuggestionMenuController triggerCharacter="@" getItems={references} shouldOpen={opensReferences} />
    </>
  );
}

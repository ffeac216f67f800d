import { filterSuggestionItems, SuggestionMenu } from "@blocknote/core/extensions";
import {
  DragHandleButton,
  getDefaultReactSlashMenuItems,
  SideMenu,
  SideMenuController,
  SuggestionMenuController,
  useExtensionState,
} from "@blocknote/react";
import { useEscape } from "@renderer/kit/use-escape";
import { useCallback, useEffect } from "react";
import { useTranslation } from "react-i18next";
import type { PageEditor } from "./editor-schema";
import { referenceItems } from "./reference-items";

interface EditorMenusProps {
  editor: PageEditor;
  workspaceId: string;
  searchesAll: boolean;
}

/** Each item also has a key, which the published type leaves out. */
const isEmoji = (item: object) => "key" in item && item.key === "emoji";

const inText = ({ selection }: { selection: PageEditor["prosemirrorState"]["selection"] }) =>
  !selection.$from.parent.type.spec.code;

/** The margin beside the text has room for one button. */
const BlockHandle = () => (
  <SideMenu>
    <DragHandleButton />
  </SideMenu>
);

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
  const isOpen = useExtensionState(SuggestionMenu, { editor, selector: (menu) => menu?.show === true });
  useAllowedAttributes(editor);
  useEscape(() => editor.getExtension(SuggestionMenu)?.closeMenu(), isOpen);
  // The menu asks again whenever it is given another function.
  const blocks = useCallback(
    async (query: string) =>
      filterSuggestionItems(
        getDefaultReactSlashMenuItems(editor).filter((item) => !isEmoji(item)),
        query,
      ),
    [editor],
  );
  const references = useCallback(
    (query: string) => referenceItems(editor, workspaceId, searchesAll ? "all" : "local", query, t),
    [editor, workspaceId, searchesAll, t],
  );
  return (
    <>
      <SideMenuController sideMenu={BlockHandle} />
      <SuggestionMenuController triggerCharacter="/" getItems={blocks} shouldOpen={inText} />
      <SuggestionMenuController triggerCharacter="@" getItems={references} shouldOpen={inText} />
    </>
  );
}

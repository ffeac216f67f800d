/*
 * Draws the buttons beside a page's editor and holds no state: the choice of workspaces comes in
 * as a prop and goes back through a callback.
 */
import { SuggestionMenu } from "@blocknote/core/extensions";
import { Button } from "@renderer/kit/button";
import { Checkbox } from "@renderer/kit/checkbox";
import { useTranslation } from "react-i18next";
import type { PageEditor } from "./editor-schema";

interface EditorToolsProps {
  editor: PageEditor;
  /**
   * Stops only the insert button; the checkbox and the copy button still answer.
   */
  disabled: boolean;
  searchesAll: boolean;
  onSearchAll(all: boolean): void;
  /**
   * Gets the block with the cursor at the moment of the click, not of the last render.
   */
  onCopyBlock(blockId: string): void;
}

export function EditorTools({ editor, disabled, searchesAll, onSearchAll, onCopyBlock }: EditorToolsProps) {
  const { t } = useTranslation();
  // The sign must be the trigger character that `EditorMenus` gives its reference menu.
  const openReferenceMenu = () => editor.getExtension(SuggestionMenu)?.openSuggestionMenu("@");
  return (
    <>
      <Button size="short" disabled={disabled} onClick={openReferenceMenu}>
        {t("contentReferences.insertReference")}
      </Button>
      <Checkbox checked={searchesAll} onChange={onSearchAll} label={t("contentReferences.allWorkspaces")} />
      <Button
        variant="bare"
        size="short"
        onClick={() => onCopyBlock(editor.getTextCursorPosition().block.id)}
      >
        {t("contentReferences.copyBlockLink")}
      </Button>
    </>
  );
}

import { copyText, getSelectedText, pasteWith } from "@renderer/util/clipboard";
import { runInsertCommand } from "@renderer/util/insert-command";
import { addressToCopy, openExternal } from "@renderer/util/open-external";
import { t } from "@shared/i18n/translate";
import { Clipboard, Copy, ExternalLink, Scissors, Search, StickyNote, TextSelect } from "lucide-react";
import { type ContextMenuItem, menuDivider } from "./context-menu";

const WEB_SEARCH_URL = "https://www.google.com/search?q=";

function insertAtCaret(text: string): void {
  const field = document.activeElement;
  // The keys announce it, for number fields to read "12,50" as it is meant. A command doesn't.
  const announced = new InputEvent("beforeinput", { data: text, bubbles: true, cancelable: true });
  if (!field?.dispatchEvent(announced)) return;
  if (runInsertCommand(text) || !(field instanceof HTMLTextAreaElement) || field.readOnly) return;
  // Too long for a command.
  field.setRangeText(text, field.selectionStart, field.selectionEnd, "end");
  field.dispatchEvent(new Event("input", { bubbles: true }));
}

/** As the keys do, with links, lists and tables. Where the selection is gone by now, its words are left. */
const copySelection = (words: string) =>
  document.queryCommandEnabled("copy") ? document.execCommand("copy") : copyText(words);

function searchSelection(): void {
  const selection = getSelectedText();
  if (selection) openExternal(WEB_SEARCH_URL + encodeURIComponent(selection));
}

export function buildDefaultContextMenu(): ContextMenuItem[] {
  const selection = getSelectedText();
  const disabled = !selection;
  const copy = () => copySelection(selection);
  const cut = () => (document.queryCommandEnabled("cut") ? document.execCommand("cut") : copy());
  return [
    {
      id: "copy",
      label: t("common.copy"),
      shortcut: t("contextMenu.shortcuts.copy"),
      icon: Copy,
      disabled,
      action: copy,
    },
    {
      id: "cut",
      label: t("common.cut"),
      shortcut: t("contextMenu.shortcuts.cut"),
      icon: Scissors,
      disabled,
      action: cut,
    },
    {
      id: "paste",
      label: t("common.paste"),
      shortcut: t("contextMenu.shortcuts.paste"),
      icon: Clipboard,
      action: () => pasteWith(insertAtCaret),
    },
    menuDivider("divider-1"),
    {
      id: "select-all",
      label: t("common.selectAll"),
      shortcut: t("contextMenu.shortcuts.selectAll"),
      icon: TextSelect,
      action: () => document.execCommand("selectAll"),
    },
    { id: "copy-all", label: t("contextMenu.copyAllVisibleText"), icon: Copy, disabled, action: copy },
  ];
}

export function buildCodeBlockContextMenu(code: string, isCode: boolean): ContextMenuItem[] {
  return [
    {
      id: "copy-code",
      label: t("contextMenu.copyCodeBlock"),
      shortcut: t("contextMenu.shortcuts.copyCodeBlock"),
      icon: Copy,
      action: () => copyText(code, isCode),
    },
    {
      id: "search-code",
      label: t("contextMenu.searchSelection"),
      icon: Search,
      disabled: !getSelectedText(),
      action: searchSelection,
    },
    ...buildDefaultContextMenu(),
  ];
}

export function buildMessageContextMenu(
  messageContent: string,
  onAddToNotes: (text: string) => void,
): ContextMenuItem[] {
  const selection = getSelectedText();
  return [
    {
      id: "copy-message",
      label: t("contextMenu.copyMessage"),
      icon: Copy,
      action: () => copyText(messageContent),
    },
    {
      id: "copy-selection",
      label: t("contextMenu.copySelection"),
      icon: Copy,
      disabled: !selection,
      action: () => copySelection(selection),
    },
    {
      id: "add-to-notes",
      label: t(selection ? "contextMenu.addSelectionToNotes" : "contextMenu.addMessageToNotes"),
      icon: StickyNote,
      action: () => onAddToNotes(selection || messageContent),
    },
    menuDivider("divider-1"),
    ...buildDefaultContextMenu(),
  ];
}

/** `open` does as a click: some links lead to a file, or to a place in their text. */
export function buildLinkContextMenu(url: string, open: () => void): ContextMenuItem[] {
  return [
    {
      id: "open-link",
      label: t("contextMenu.openLink"),
      icon: ExternalLink,
      action: open,
    },
    {
      id: "copy-link",
      label: t("contextMenu.copyLink"),
      icon: Copy,
      action: () => copyText(addressToCopy(url)),
    },
    menuDivider("divider-1"),
    ...buildDefaultContextMenu(),
  ];
}

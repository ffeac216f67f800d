import { useCommandCatalog, useCommandMatches } from "@renderer/commands/use-command-catalog";
import { useFileNameSearch } from "@renderer/files/use-file-name-search";
import { drivingFieldProps, handleListKey } from "@renderer/kit/option-list";
import { useEscape } from "@renderer/kit/use-escape";
import { useOptionList } from "@renderer/kit/use-option-list";
import { useAppStore } from "@renderer/store/app-store";
import {
  type CommandEntry,
  guiCommandFor,
  invocationToken,
  isSlashCommandToken,
} from "@shared/commands/oru-command";
import type { FileSearchResult } from "@shared/files/types";
import { type KeyboardEvent, useEffect, useEffectEvent, useMemo, useState } from "react";
import { insertText, type TextBoxRef } from "../text-box";
import { detectMention, type Mention, mentionedPath } from "./mention";

const MENTION_SEARCH_WAIT_MS = 120;
const MAX_MENTION_RESULTS = 10;

/** Completes a slash command or an @-mention. The text is never both, so the two lists share one highlight. */
export function useCompletions(textBox: TextBoxRef, resetComposer: () => void, send: () => void) {
  const [slashToken, setSlashToken] = useState<string | null>(null);
  const [mention, setMention] = useState<Mention | null>(null);
  const { builtins, allCommands } = useCommandCatalog();
  const commands = useCommandMatches(allCommands, slashToken);
  /** Enter or Tab behind a quickly typed name waits for its files: sent, the message would be without them. */
  const [heldKey, setHeldKey] = useState("");
  const { files, searching } = useFileNameSearch(
    mention?.query ?? "",
    heldKey ? 0 : MENTION_SEARCH_WAIT_MS,
    MAX_MENTION_RESULTS,
  );
  const rows = files.length > 0 ? files : commands.flat;
  /** Another one each time that something is typed: the same sign may open the list again. */
  const typed = useMemo(() => ({ slashToken }), [slashToken]);
  const list = useOptionList(rows, mention ?? typed);
  const isAwaited = searching && rows.length === 0;
  useEscape(close, rows.length > 0 || isAwaited);

  const pressHeldKey = useEffectEvent(() => {
    setHeldKey("");
    if (rows.length > 0) chooseHighlighted();
    else if (heldKey === "Enter") send();
  });
  useEffect(() => {
    if (heldKey && !isAwaited) pressHeldKey();
  }, [heldKey, isAwaited]);

  function handleKey({ key, shiftKey }: KeyboardEvent): boolean {
    const isHeld = isAwaited && !shiftKey && (key === "Enter" || key === "Tab");
    setHeldKey(isHeld ? key : "");
    return isHeld || (rows.length > 0 && handleListKey(key, list, rows.length, chooseHighlighted));
  }

  function close() {
    setHeldKey("");
    setSlashToken(null);
    setMention(null);
  }

  function followText() {
    const box = textBox.current;
    if (!box) return;
    setSlashToken(isSlashCommandToken(box.value) ? box.value : null);
    setMention(detectMention(box));
  }

  /** With the caret outside the mention, a chosen path would replace other words. */
  function followCaret() {
    const here = mention && textBox.current && detectMention(textBox.current);
    if (mention) setMention((held) => (held?.start === here?.start ? held : null));
  }

  function selectSlashCommand(command: CommandEntry) {
    const box = textBox.current;
    const builtin = guiCommandFor(command, builtins);
    close();
    if (builtin) {
      resetComposer();
      builtin.run();
    } else if (box) insertText(box, invocationToken(command.name, command.source), 0, box.value.length);
  }

  function selectMention(file: FileSearchResult) {
    close();
    const path = mentionedPath(file, useAppStore.getState().activeWorkspace?.path ?? "");
    if (textBox.current && mention) insertText(textBox.current, `@${path} `, mention.start);
  }

  function chooseHighlighted() {
    const file = files[list.activeIndex];
    const command = commands.flat[list.activeIndex];
    if (file) selectMention(file);
    else if (command) selectSlashCommand(command);
  }

  return {
    commands,
    files,
    list,
    /** Plain text box or combobox: the change tells a screen reader that a list has opened. */
    fieldProps: rows.length > 0 ? drivingFieldProps(list, rows.length) : undefined,
    close,
    followText,
    followCaret,
    selectSlashCommand,
    selectMention,
    /** True when a popup has used the key, or will. */
    handleKey,
  };
}

export type Completions = ReturnType<typeof useCompletions>;

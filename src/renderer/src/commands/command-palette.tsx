/*
 * Draws the palette and handles its keyboard. What is typed goes to two sources, the command
 * catalog and the switcher items, whose rows form one list with the commands first. A single
 * active index runs through both, so the keys for the marked row, the drawn rows and the choice by
 * keyboard all have to follow that order. Whatever is chosen, the palette is closed through
 * closeAnd, which is handed the action.
 */
import { cx } from "@renderer/kit/class-names";
import { DialogOverlay, DialogSheet } from "@renderer/kit/dialog";
import { closeAnd } from "@renderer/kit/dialog-focus";
import { isImeComposing } from "@renderer/kit/ime-composing";
import { drivingFieldProps, handleListKey, OptionList } from "@renderer/kit/option-list";
import { QueryField } from "@renderer/kit/query-field";
import { useMarkedRow } from "@renderer/kit/use-marked-row";
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { useAppStore } from "@renderer/store/app-store";
import { openFilePreview } from "@renderer/store/interface/open-file-preview";
import { type CommandEntry, guiCommandFor, invocationToken } from "@shared/commands/oru-command";
import { type KeyboardEvent, useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { CommandResults } from "./command-results";
import styles from "./commands.module.css";
import { type SwitcherItem, switcherKey } from "./switcher-items";
import { SwitcherResults } from "./switcher-results";
import { useCommandCatalog, useCommandMatches } from "./use-command-catalog";
import { useSwitcherItems } from "./use-switcher-items";

/**
 * Reads the state at the moment of the call, so the handlers outside the components work without a
 * subscription and don't act on values from an earlier render.
 */
const store = useAppStore.getState;
const close = () => store().setCommandPalette(false);

/** One search field for commands, workspaces, sessions and files. */
export function CommandPalette() {
  // Palette is mounted only while this is true, so each opening starts with an empty query and
  // loads the sessions again.
  const open = useAppStore((state) => state.commandPaletteOpen);
  return (
    open && (
      <DialogOverlay top onDismiss={close}>
        <Palette />
      </DialogOverlay>
    )
  );
}

function Palette() {
  const { t } = useTranslation();
  const [query, setQuery] = useState("");
  const { builtins, allCommands } = useCommandCatalog();
  // Spaces at the beginning are ignored here, but those at the end stay part of the query.
  const commands = useCommandMatches(allCommands, query.trimStart());
  const { items, searching } = useSwitcherItems(query);
  // One key for each row, in the order of the rows on screen. A different order here would put the
  // mark on another row than the one that chooseHighlighted picks.
  const { list, listOfKeys } = useMarkedRow([
    ...commands.flat.map(({ source, name }) => `${source}:${name}`),
    ...items.map(switcherKey),
  ]);
  const { activeIndex } = list;
  const rowCount = commands.flat.length + items.length;

  useEffect(() => void store().refreshSessionList(), []);

  // A command that the application carries out itself is run. For one without such an entry among
  // the builtins, its token is put into the prompt, where the user can still add to it before
  // sending.
  function chooseCommand(command: CommandEntry) {
    const insert = () => store().insertPrompt(invocationToken(command.name, command.source));
    closeAnd(close, guiCommandFor(command, builtins)?.run ?? insert);
  }

  function chooseHighlighted() {
    const command = commands.flat[activeIndex];
    // Items are counted after the commands. With 3 commands and an active index of 4, this is
    // items[1]; with an index of 1 it is items[-2], which is undefined, and the command is taken.
    const item = items[activeIndex - commands.flat.length];
    if (command) chooseCommand(command);
    else if (item) chooseItem(item);
    else if (!searching) close();
  }

  function onKeyDown(event: KeyboardEvent) {
    // The check for an input method comes first, because its keys confirm or move within the text
    // being composed and must not reach the list. Keys that the list doesn't handle keep their
    // usual effect in the field.
    if (isImeComposing(event) || !handleListKey(event.key, listOfKeys, rowCount, chooseHighlighted)) return;
    event.preventDefault();
    event.stopPropagation();
  }

  const placeholder = t("palette.searchPlaceholder");
  return (
    <DialogSheet className={styles.palette} aria-label={placeholder}>
      <QueryField
        placeholder={placeholder}
        value={query}
        onChange={(event) => {
          setQuery(event.target.value);
          list.onHover(activeIndex);
        }}
        onKeyDown={onKeyDown}
        {...drivingFieldProps(list, rowCount)}
      />
      {rowCount > 0 ? (
        <OptionList list={list} label={placeholder} className="results">
          <CommandResults {...commands} list={list} onSelect={chooseCommand} />
          <SwitcherResults
            items={items}
            list={list}
            firstIndex={commands.flat.length}
            onSelect={chooseItem}
          />
        </OptionList>
      ) : (
        <p className="results quiet py-6 text-center" role="status">
          {!searching && t("palette.noMatches")}
        </p>
      )}
      <p className={cx("small quiet", styles.paletteHint)}>{t("palette.navigationHint")}</p>
    </DialogSheet>
  );
}

function chooseItem(item: SwitcherItem): void {
  closeAnd(close, () => {
    if (item.kind === "session") return store().openSessionItem(item.session);
    if (item.kind === "file") return openFilePreview(item.result);
    return showWorkspace(item.workspace.id);
  });
}

/** In the view that is open. The hub would otherwise stay where it is, in another workspace. */
async function showWorkspace(id: string): Promise<void> {
  const { activeWorkspace, activateWorkspace } = store();
  // The id is compared before activation changes it. The open content is cleared only after a
  // switch that succeeded; choosing the workspace that is already active, or failing to switch,
  // leaves it in place.
  if (id !== activeWorkspace?.id && (await activateWorkspace(id))) useContentNavigation.getState().clear();
}

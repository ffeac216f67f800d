/*
 * Draws grouped commands as option rows under a heading for each group. The groups decide what is
 * seen, while flat decides the index by which the shared list state marks a row, so both must hold
 * the same command objects.
 */
import { cx } from "@renderer/kit/class-names";
import { OptionGroup, type OptionListState, OptionRow } from "@renderer/kit/option-list";
import { commandSourceLabel, type GroupedCommands } from "@shared/commands/command-groups";
import { type CommandEntry, commandDisplayName } from "@shared/commands/oru-command";
import { useTranslation } from "react-i18next";
import styles from "./commands.module.css";

interface CommandResultsProps extends GroupedCommands {
  list: OptionListState;
  onSelect(command: CommandEntry): void;
}

/** The command rows of the slash popup and of the palette. They come first in their list. */
export function CommandResults({ grouped, flat, list, onSelect }: CommandResultsProps) {
  const { t } = useTranslation();
  return grouped.map(({ id, label, items }) => (
    <OptionGroup key={id} heading={label}>
      {items.map((command) => {
        // The position within the group would start again at 0 for each heading. If two commands
        // stand before this group, its first row needs index 2. The lookup compares by identity,
        // so a copied command would give -1 and could never be marked.
        const index = flat.indexOf(command);
        return (
          // Two commands of an engine may share source and name.
          <OptionRow
            key={`${command.source}:${command.name}:${index}`}
            list={list}
            index={index}
            onSelect={() => onSelect(command)}
          >
            <span className={cx("small cut", styles.commandSource)} data-source={id}>
              {commandSourceLabel(command.source, t)}
            </span>
            <span className="option-name cut">{commandDisplayName(command)}</span>
            <span className="more cut">{command.description}</span>
          </OptionRow>
        );
      })}
    </OptionGroup>
  ));
}

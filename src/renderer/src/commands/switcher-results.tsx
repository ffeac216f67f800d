/*
 * Draws the switcher items below the commands, under one heading for each kind that occurs. The
 * items arrive as one flat array, and each row keeps its place in that array, moved on by
 * firstIndex, so that it agrees with the active index of the whole list. The active workspace is
 * read from the store in order to mark its row.
 */
import { FileResultLabel } from "@renderer/files/file-result-label";
import { OptionGroup, type OptionListState, OptionRow } from "@renderer/kit/option-list";
import { getSessionTitle } from "@renderer/sessions/session-title";
import { useAppStore } from "@renderer/store/app-store";
import { Check, Layers, MessageSquare } from "lucide-react";
import { useTranslation } from "react-i18next";
import { type SwitcherItem, switcherKey } from "./switcher-items";

interface SwitcherResultsProps {
  items: SwitcherItem[];
  list: OptionListState;
  /** The place of the first item in the list. */
  firstIndex: number;
  onSelect(item: SwitcherItem): void;
}

export function SwitcherResults({ items, list, firstIndex, onSelect }: SwitcherResultsProps) {
  const { t } = useTranslation();
  const activeWorkspaceId = useAppStore((state) => state.activeWorkspace?.id);
  // Sessions and files are never marked as current, even when they are open.
  const isActive = (item: SwitcherItem) =>
    item.kind === "workspace" && item.workspace.id === activeWorkspaceId;
  // A Set keeps the order of first appearance, so the headings follow the items, and a kind
  // without items gets no heading.
  const kinds = [...new Set(items.map(({ kind }) => kind))];

  // The inner loop goes through all items and skips the other kinds instead of filtering first,
  // because the index must count from the start of the whole array: with firstIndex 5, the item at
  // 2 becomes row 7. Items of one kind must stand together, or the arrow keys would jump between
  // the groups.
  return kinds.map((kind) => (
    <OptionGroup key={kind} heading={t(`palette.sections.${kind}s`)}>
      {items.map(
        (item, index) =>
          item.kind === kind && (
            <OptionRow
              key={switcherKey(item)}
              list={list}
              index={firstIndex + index}
              current={isActive(item)}
              onSelect={() => onSelect(item)}
            >
              <SwitcherRow item={item} ticked={isActive(item)} />
            </OptionRow>
          ),
      )}
    </OptionGroup>
  ));
}

function SwitcherRow({ item, ticked }: { item: SwitcherItem; ticked: boolean }) {
  if (item.kind === "file") return <FileResultLabel result={item.result} />;
  // A kind is settled by each early return, so what remains after this one can only be a
  // workspace.
  if (item.kind === "session") {
    const { name, sessionId, preview, projectName } = item.session;
    return (
      <>
        <MessageSquare className="icon" />
        <span className="option-name cut">{getSessionTitle(name, sessionId, preview)}</span>
        <span className="more cut text-right">{projectName}</span>
      </>
    );
  }
  const { name, path, color } = item.workspace;
  return (
    <>
      <Layers className="icon" style={{ color }} />
      <span className="option-name cut">{name}</span>
      {ticked && <Check className="icon tiny text-tone" />}
      <span className="more cut text-right">{path}</span>
    </>
  );
}

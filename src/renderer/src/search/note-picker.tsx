import { Button } from "@renderer/kit/button";
import { DialogOverlay, DialogSheet } from "@renderer/kit/dialog";
import { EmptyState } from "@renderer/kit/empty-state";
import { Notice } from "@renderer/kit/notice";
import { OptionList } from "@renderer/kit/option-list";
import { QueryField } from "@renderer/kit/query-field";
import { useAppStore } from "@renderer/store/app-store";
import { FileText, NotebookPen } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { ResultRow } from "./result-row";
import { matchingPrompts, type PromptEntry } from "./saved-prompts";
import { useResultList } from "./use-result-list";
import { useSavedPrompts } from "./use-saved-prompts";

const keyOf = ({ workspaceId, id }: PromptEntry) => `${workspaceId}/${id}`;
const close = () => useAppStore.getState().setNotePickerOpen(false);

function openLibrary(): void {
  close();
  useAppStore.getState().setCurrentView("notes");
}

/** Puts a saved prompt into the composer. */
export function NotePicker() {
  const open = useAppStore((state) => state.notePickerOpen);
  return open && <PickerDialog />;
}

function PickerDialog() {
  const { t } = useTranslation();
  const [query, setQuery] = useState("");
  const { entries, failed, busy, insert } = useSavedPrompts();
  const results = matchingPrompts(entries ?? [], query);
  const { list, fieldProps, rowProps } = useResultList(results, keyOf, insert, !entries);
  const name = t("contentLibrary.prompts");

  return (
    <DialogOverlay top onDismiss={close}>
      <DialogSheet className="max-w-lg pt-1" aria-label={name}>
        <QueryField
          {...fieldProps}
          placeholder={t("notes.picker.searchPlaceholder")}
          value={query}
          onChange={(event) => {
            setQuery(event.target.value);
            // A highlight that fewer results pushed up stays there when there are more again.
            list.onHover(list.activeIndex);
          }}
        />
        {failed && (
          <Notice variant="bad" className="mx-3 mb-2">
            {t("contentLibrary.promptChanged")}
          </Notice>
        )}
        <OptionList list={list} label={name} className="results mt-1 max-h-80 pt-2" aria-busy={!entries}>
          {results.map((entry) => (
            <ResultRow
              key={keyOf(entry)}
              {...rowProps(entry)}
              icon={FileText}
              title={entry.title}
              detail={entry.workspaceName}
              disabled={busy}
            />
          ))}
        </OptionList>
        {entries && results.length === 0 && <NoResults hasPrompts={entries.length > 0} />}
        <p className="finder-keys">{t("notes.picker.navigationHint")}</p>
      </DialogSheet>
    </DialogOverlay>
  );
}

function NoResults({ hasPrompts }: { hasPrompts: boolean }) {
  const { t } = useTranslation();
  if (hasPrompts) return <EmptyState className="pt-4">{t("notes.picker.noMatchingNotes")}</EmptyState>;
  return (
    <EmptyState
      className="pt-4"
      icon={NotebookPen}
      title={t("notes.picker.noSavedNotes")}
      action={<Button onClick={openLibrary}>{t("notes.picker.createNote")}</Button>}
    >
      {t("notes.picker.notComposeBox")}
    </EmptyState>
  );
}

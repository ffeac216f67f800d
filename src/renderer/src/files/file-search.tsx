import { Button } from "@renderer/kit/button";
import { DialogOverlay, DialogSheet } from "@renderer/kit/dialog";
import { EmptyState } from "@renderer/kit/empty-state";
import { IconButton } from "@renderer/kit/icon-button";
import { isImeComposing } from "@renderer/kit/ime-composing";
import { drivingFieldProps, handleListKey, OptionList, OptionRow } from "@renderer/kit/option-list";
import { QueryField } from "@renderer/kit/query-field";
import { Spinner } from "@renderer/kit/spinner";
import { useOptionList } from "@renderer/kit/use-option-list";
import { useAppStore } from "@renderer/store/app-store";
import { openFilePreview } from "@renderer/store/interface/open-file-preview";
import { useStaleGuard } from "@renderer/util/use-stale-guard";
import { MAX_CONTENT_RESULTS } from "@shared/files/search-text";
import type { FileSearchResult } from "@shared/files/types";
import { File, X } from "lucide-react";
import { type KeyboardEvent, useEffect, useMemo, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { create } from "zustand";
import { type SearchAnswer, stillMatching } from "./still-matching";

const SEARCH_WAIT_MS = 200;
const NO_RESULTS: FileSearchResult[] = [];

/** Outlives the dialog, which opens again as it was closed. */
const useSearchMode = create(() => ({ byContent: false }));

function useSearch(query: string, byContent: boolean) {
  const [answer, setAnswer] = useState<SearchAnswer | null>(null);
  const guard = useStaleGuard();

  useEffect(() => {
    const isLatest = guard.begin();
    if (!query.trim()) return setAnswer(null);
    const timer = setTimeout(async () => {
      setAnswer(null);
      const { search, searchContent } = oruDesktop.files;
      const found = await (byContent ? searchContent : search)(query).catch(() => NO_RESULTS);
      if (isLatest()) setAnswer({ query, found });
    }, SEARCH_WAIT_MS);
    return () => clearTimeout(timer);
  }, [query, byContent, guard]);

  const results = useMemo(() => (answer ? stillMatching(answer, query) : NO_RESULTS), [answer, query]);
  return { results, loading: answer?.query !== query && query.trim() !== "" };
}

/** Finds the workspace's files by name or by content. */
export function FileSearch({ onClose }: { onClose(): void }) {
  const { t } = useTranslation();
  const [query, setQuery] = useState("");
  const { byContent } = useSearchMode();
  const { results, loading } = useSearch(query, byContent);
  const list = useOptionList(results, `${byContent} ${query}`);
  const field = useRef<HTMLInputElement>(null);
  const name = t("chat.searchWorkspace.ariaLabel");
  const hasMore = byContent && results.length === MAX_CONTENT_RESULTS;

  async function open(file: FileSearchResult | undefined) {
    if (file && (await openFilePreview(file)) && useAppStore.getState().fileSearchOpen) onClose();
  }

  function onKeyDown(event: KeyboardEvent) {
    // Tab leads on to the mode button.
    if (event.key === "Tab" || isImeComposing(event)) return;
    const choose = () => void open(results[list.activeIndex]);
    if (handleListKey(event.key, list, results.length, choose)) event.preventDefault();
  }

  function switchMode() {
    useSearchMode.setState({ byContent: !byContent });
    field.current?.focus();
  }

  return (
    <DialogOverlay top firm onDismiss={onClose}>
      <DialogSheet className="max-w-xl pt-1" aria-label={name}>
        <div className="grid flex-none grid-cols-[minmax(0,1fr)_auto_auto] items-center gap-1 pr-3 pb-1">
          <QueryField
            {...drivingFieldProps(list, results.length)}
            ref={field}
            placeholder={t(byContent ? "files.search.contentPlaceholder" : "files.search.namePlaceholder")}
            value={query}
            onChange={(event) => setQuery(event.target.value)}
            onKeyDown={onKeyDown}
          />
          <Button size="short" onClick={switchMode}>
            {t(byContent ? "files.search.contentToggle" : "files.search.filesToggle")}
          </Button>
          <IconButton icon={X} size="short" label={t("common.close")} onClick={() => onClose()} />
        </div>
        {results.length > 0 ? (
          <OptionList list={list} label={name} className="results max-h-96 pt-2">
            {results.map((file, index) => (
              <OptionRow key={file.path} list={list} index={index} onSelect={() => void open(file)}>
                <FoundFile file={file} />
              </OptionRow>
            ))}
          </OptionList>
        ) : (
          <div className="results grid min-h-32 place-content-center">
            {loading ? (
              <Spinner className="quiet" label={t("common.loading")} />
            ) : (
              <EmptyState className="p-0">
                {t(query.trim() ? "files.search.noResults" : "files.search.typeToSearch")}
              </EmptyState>
            )}
          </div>
        )}
        <p className="finder-keys pr-5">
          <span role="status">
            {t(hasMore ? "files.search.firstResults" : "files.search.resultCount", { count: results.length })}
          </span>
          <span>{t("files.search.escToClose")}</span>
        </p>
      </DialogSheet>
    </DialogOverlay>
  );
}

function FoundFile({ file: { relativePath, line, snippet } }: { file: FileSearchResult }) {
  const { t } = useTranslation();
  return (
    <>
      <File className="icon" />
      <span className="grid min-w-0">
        <span className="cut">{relativePath}</span>
        {snippet && (
          <span className="small quiet cut">{t("files.search.lineSnippet", { line, snippet })}</span>
        )}
      </span>
    </>
  );
}

import { type ShownWorkspace, useShownWorkspace } from "@renderer/content/shown-workspace";
import { Button } from "@renderer/kit/button";
import { DialogOverlay, DialogSheet } from "@renderer/kit/dialog";
import { IconButton } from "@renderer/kit/icon-button";
import { OptionList } from "@renderer/kit/option-list";
import { QueryField } from "@renderer/kit/query-field";
import { Segments } from "@renderer/kit/segments";
import { shownFixedKey } from "@renderer/shortcuts/fixed-keys";
import { useAppStore } from "@renderer/store/app-store";
import { MAX_SEARCH_QUERY_LENGTH } from "@shared/content/types";
import { X } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { ResultRow } from "./result-row";
import { isCalled, SEARCH_FILTERS, type SearchFilter, type SearchRow } from "./search-rows";
import { SearchStatus } from "./search-status";
import { useContentSearch } from "./use-content-search";
import { useResultList } from "./use-result-list";
import { useRowGroups } from "./use-row-groups";
import { closeSearch, useRowOpener } from "./use-row-opener";

const keyOf = ({ key }: SearchRow) => key;

export function WorkspaceSearch() {
  const open = useAppStore((state) => state.workspaceSearchOpen);
  const workspace = useShownWorkspace();
  return open && <SearchDialog key={workspace.id} workspace={workspace} />;
}

function SearchDialog({ workspace }: { workspace: ShownWorkspace }) {
  const { t } = useTranslation();
  const setCommandPalette = useAppStore((state) => state.setCommandPalette);
  const title = t("workspaceSearch.title", { workspace: workspace.name });
  return (
    <DialogOverlay top onDismiss={closeSearch}>
      <DialogSheet className="max-w-160" aria-label={title}>
        <div className="flex h-10 flex-none items-center justify-between pt-1 pr-2 pl-5">
          <h2 className="small quiet cut">{title}</h2>
          <IconButton icon={X} size="short" label={t("workspaceSearch.close")} onClick={closeSearch} />
        </div>
        <SearchBody workspace={workspace} />
        <div className="finder-keys">
          {t("workspaceSearch.keys")}
          <Button variant="bare" size="short" onClick={() => setCommandPalette(true)}>
            {t("workspaceSearch.commands")}
            <kbd>{t("workspaceSearch.commandShortcut", { shortcut: shownFixedKey("palette") })}</kbd>
          </Button>
        </div>
      </DialogSheet>
    </DialogOverlay>
  );
}

function SearchBody({ workspace }: { workspace: ShownWorkspace }) {
  const { t } = useTranslation();
  const fieldRef = useRef<HTMLInputElement>(null);
  const [typed, setTyped] = useState("");
  const [filter, setFilter] = useState<SearchFilter>("all");
  const query = typed.trim();
  const { search, retry } = useContentSearch(workspace.id, query);
  const { openState, openRow } = useRowOpener(workspace);
  const groups = useRowGroups(workspace, search, query, filter);
  const rows = groups.flatMap((group) => group.rows);
  const isAwaited = search.state === "loading" && !(rows[0] && isCalled(query, rows[0]));
  const { list, fieldProps, rowProps } = useResultList(rows, keyOf, openRow, isAwaited);
  const disabled = openState === "opening";

  // The field lost the focus while it was disabled.
  useEffect(() => {
    if (openState === "failed") fieldRef.current?.focus();
  }, [openState]);

  function startOver() {
    list.onHover(0);
    fieldRef.current?.focus();
  }

  return (
    <>
      <QueryField
        {...fieldProps}
        ref={fieldRef}
        placeholder={t("workspaceSearch.placeholder")}
        maxLength={MAX_SEARCH_QUERY_LENGTH}
        value={typed}
        disabled={disabled}
        onChange={(event) => {
          setTyped(event.target.value);
          startOver();
        }}
      />
      <Segments
        className="mx-5 mt-1 mb-2 self-start"
        label={t("workspaceSearch.filter")}
        value={filter}
        options={SEARCH_FILTERS.map((value) => ({ value, label: t(`workspaceSearch.${value}`), disabled }))}
        onChange={(value) => {
          setFilter(value);
          startOver();
        }}
      />
      <OptionList
        list={list}
        label={t("workspaceSearch.results")}
        className="results pb-0"
        aria-busy={search.state === "loading"}
      >
        {groups.map(({ heading, rows }) => (
          <fieldset key={heading} className="min-w-0">
            <legend className="small quiet px-2 pt-2 pb-1">{heading}</legend>
            {rows.map((row) => (
              <ResultRow
                key={row.key}
                {...rowProps(row)}
                icon={row.icon}
                title={row.title}
                detail={row.detail}
                disabled={disabled}
              />
            ))}
          </fieldset>
        ))}
      </OptionList>
      <SearchStatus
        openState={openState}
        search={search}
        query={query}
        hasRows={groups.length > 0}
        onRetry={() => {
          retry();
          startOver();
        }}
      />
    </>
  );
}

import { Badge } from "@renderer/kit/badge";
import { cx } from "@renderer/kit/class-names";
import { IconButton } from "@renderer/kit/icon-button";
import { Row } from "@renderer/kit/row";
import { useAppStore } from "@renderer/store/app-store";
import { effectiveSetting } from "@renderer/store/settings/settings-slice";
import { copyMarkedText, isTextName, rememberMarkedCode } from "@renderer/util/clipboard";
import { ChevronDown, ChevronRight, ExternalLink, File, Undo2 } from "lucide-react";
import {
  type ClipboardEvent,
  type CSSProperties,
  memo,
  useEffect,
  useEffectEvent,
  useRef,
  useState,
} from "react";
import { useTranslation } from "react-i18next";
import { Virtualizer, type VirtualizerHandle } from "virtua";
import styles from "./diff.module.css";
import { openDiffFile } from "./diff-file-actions";
import { DiffLines } from "./diff-lines";
import { type DiffFile, openableDiffPath } from "./diff-model";

const FILE_ROW_PX = 36;
const CODE_FONT = '1em "JetBrains Mono Variable"';

/** A file that became a link is deleted and new under one name. */
const keyOf = ({ label, isDeleted }: DiffFile) => `${isDeleted} ${label}`;

interface Reviewing {
  gitPrefix: string;
  staged: boolean;
  discarding: boolean;
  onDiscard(file: DiffFile): void;
}

interface DiffFileEntryProps extends Reviewing {
  file: DiffFile;
  expanded: boolean;
  onToggle(file: DiffFile): void;
  onFocus(key: string): void;
}

function FileChanges({ file }: { file: DiffFile }) {
  const { t } = useTranslation();
  const { paths, isBinary, hunks } = file;
  const moved = paths !== null && paths.oldPath !== paths.newPath;
  return (
    <>
      {moved && <p className={styles.fileNote}>{t("diff.renamedFrom", { path: paths.oldPath })}</p>}
      {hunks.length > 0 ? (
        <DiffLines file={file} />
      ) : (
        <p className={styles.fileNote}>{t(isBinary ? "diff.notText" : "diff.noLines")}</p>
      )}
    </>
  );
}

const DiffFileEntry = memo(function DiffFileEntry({
  file,
  gitPrefix,
  expanded,
  staged,
  discarding,
  onToggle,
  onFocus,
  onDiscard,
}: DiffFileEntryProps) {
  const { t } = useTranslation();
  const Chevron = expanded ? ChevronDown : ChevronRight;
  const refusal = staged
    ? t("diff.discard.workingOnly")
    : file.canDiscard
      ? undefined
      : t("diff.discard.unsupported");

  return (
    // biome-ignore lint/a11y/useSemanticElements: it groups buttons, not the fields of a form
    <div role="group" aria-label={file.label} onFocus={() => onFocus(keyOf(file))}>
      <div className={styles.fileRow}>
        <Row
          lead={<Chevron className="icon tiny" />}
          icon={File}
          label={file.label}
          aria-expanded={expanded}
          onClick={() => onToggle(file)}
        >
          {file.isNew && <Badge>{t("diff.newFileBadge")}</Badge>}
          {file.isDeleted && <Badge>{t("diff.deletedFileBadge")}</Badge>}
          {file.added > 0 && <span className="code small good">+{file.added}</span>}
          {file.removed > 0 && <span className="code small bad">-{file.removed}</span>}
        </Row>
        <IconButton
          icon={Undo2}
          size="short"
          label={t("diff.discard.file", { path: file.label })}
          tooltip={refusal}
          disabled={refusal !== undefined}
          aria-disabled={discarding || undefined}
          onClick={() => onDiscard(file)}
        />
        {openableDiffPath(file, gitPrefix) !== null && (
          <IconButton
            icon={ExternalLink}
            size="short"
            label={t("diff.openFile")}
            onClick={() => openDiffFile(file, gitPrefix)}
          />
        )}
      </div>
      {expanded && <FileChanges file={file} />}
    </div>
  );
});

interface DiffFileListProps extends Reviewing {
  files: DiffFile[];
  /** Out of sight, but it keeps the reader's place. */
  concealed: boolean;
}

export function DiffFileList({ files, concealed, ...reviewing }: DiffFileListProps) {
  const codeSize = useAppStore((state) => effectiveSetting(state, "codeEditorFontSize"));
  const scrollerRef = useRef<HTMLDivElement>(null);
  const listRef = useRef<VirtualizerHandle>(null);
  const [expanded, setExpanded] = useState<ReadonlySet<string>>(new Set());
  const [focused, setFocused] = useState<string>();
  const [firstMarked, setFirstMarked] = useState(-1);
  const [lastMarked, setLastMarked] = useState(-1);
  // What is focused or marked stays while it is out of sight.
  const kept = files.flatMap((file, index) =>
    keyOf(file) === focused || (firstMarked >= 0 && index >= firstMarked && index <= lastMarked) ? index : [],
  );

  const noteMarked = useEffectEvent(() => {
    const selection = getSelection();
    const places = [selection?.anchorNode, selection?.focusNode].map((node) => {
      const name = node?.parentElement?.closest("[data-diff-list] [role=group]")?.ariaLabel;
      return files.findIndex(({ label }) => label === name);
    });
    setFirstMarked(Math.min(...places));
    setLastMarked(Math.max(...places));
  });
  useEffect(() => {
    document.addEventListener("selectionchange", noteMarked);
    return () => document.removeEventListener("selectionchange", noteMarked);
  }, []);

  // While git still works. Without the font, the first rows wait for a search among the system's.
  useEffect(() => void document.fonts.load(CODE_FONT).catch(() => {}), []);

  function copyMarked(event: ClipboardEvent) {
    const marked = files.slice(Math.max(firstMarked, 0), lastMarked + 1);
    const isText = marked.length > 0 && marked.every(({ label }) => isTextName(label));
    (isText ? copyMarkedText : rememberMarkedCode)(event);
  }

  function toggleFile(file: DiffFile) {
    // Closed by its pinned row, a file would leave the reader somewhere far below it.
    const top = listRef.current?.getItemOffset(files.indexOf(file)) ?? 0;
    if (scrollerRef.current && scrollerRef.current.scrollTop > top) scrollerRef.current.scrollTop = top;
    setExpanded((labels) => {
      const next = new Set(labels);
      if (!next.delete(file.label)) next.add(file.label);
      return next;
    });
  }

  return (
    <div
      ref={scrollerRef}
      className={cx("scroll", styles.files, concealed && "opacity-0")}
      style={{ "--code-size": `${codeSize}px` } as CSSProperties}
      inert={concealed}
      onCopy={copyMarked}
      data-diff-list
    >
      <Virtualizer ref={listRef} data={files} itemSize={FILE_ROW_PX} keepMounted={kept}>
        {(file) => (
          <DiffFileEntry
            key={keyOf(file)}
            file={file}
            expanded={expanded.has(file.label)}
            onToggle={toggleFile}
            onFocus={setFocused}
            {...reviewing}
          />
        )}
      </Virtualizer>
    </div>
  );
}

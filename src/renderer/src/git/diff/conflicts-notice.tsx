import { LinkButton } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import { useTranslation } from "react-i18next";
import { openDiffFile } from "./diff-file-actions";
import { openableDiffPath } from "./diff-model";

interface ConflictsNoticeProps {
  /** From the repository root. */
  paths: string[];
  gitPrefix: string;
}

/** Names the files that keep a merge or a rebase from ending. Only those in the folder can be opened. */
export function ConflictsNotice({ paths, gitPrefix }: ConflictsNoticeProps) {
  const { t } = useTranslation();

  function nameOf(path: string) {
    const file = { paths: { oldPath: path, newPath: path }, isDeleted: false };
    if (openableDiffPath(file, gitPrefix) === null)
      return (
        <span key={path} className="block">
          {path}
        </span>
      );
    return (
      <LinkButton
        key={path}
        className="block text-left"
        data-tooltip={t("diff.openFile")}
        onClick={() => openDiffFile(file, gitPrefix)}
      >
        {path}
      </LinkButton>
    );
  }

  return (
    <Notice slim variant="warn" className="mt-3">
      {t("diff.conflicts", { count: paths.length })}
      <span className="scroll mt-1 block max-h-40">{paths.map(nameOf)}</span>
    </Notice>
  );
}

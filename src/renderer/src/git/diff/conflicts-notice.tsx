import { LinkButton } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import { useTranslation } from "react-i18next";
import { openDiffFile } from "./diff-file-actions";

interface ConflictsNoticeProps {
  /** From the repository root. */
  paths: string[];
  gitPrefix: string;
}

/** Names the files that keep a merge or a rebase from ending. */
export function ConflictsNotice({ paths, gitPrefix }: ConflictsNoticeProps) {
  const { t } = useTranslation();
  return (
    <Notice slim variant="warn" className="mt-3">
      {t("diff.conflicts", { count: paths.length })}
      <span className="scroll mt-1 block max-h-40">
        {paths.map((path) => (
          <LinkButton
            key={path}
            className="block text-left"
            data-tooltip={t("diff.openFile")}
            onClick={() =>
              openDiffFile({ paths: { oldPath: path, newPath: path }, isDeleted: false }, gitPrefix)
            }
          >
            {path}
          </LinkButton>
        ))}
      </span>
    </Notice>
  );
}

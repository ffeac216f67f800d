import { openWorkspaceLibrary } from "@renderer/content/guarded-navigation";
import { LinkButton } from "@renderer/kit/button";
import { cx } from "@renderer/kit/class-names";
import { TextFull } from "@renderer/kit/text-full";
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { followReference } from "@renderer/references/follow-reference";
import { MAX_TITLE_LENGTH } from "@shared/content/content-model";
import type { ContentPage } from "@shared/content/types";
import { zolContentReference } from "@shared/content/workspace-references";
import { type KeyboardEvent, type RefObject, useId } from "react";
import { useTranslation } from "react-i18next";
import { WorkspacePageIcon } from "../board/workspace-page-icon";
import type { PageWriting } from "./use-page-writing";

interface TitleBlockProps {
  writing: PageWriting;
  embedded: boolean;
  canWrite: boolean;
  disabled: boolean;
  titleField: RefObject<HTMLInputElement | null>;
  onKeyDown(event: KeyboardEvent): void;
}

export function TitleBlock({
  writing,
  embedded,
  canWrite,
  disabled,
  titleField,
  onKeyDown,
}: TitleBlockProps) {
  const { t } = useTranslation();
  const hintId = useId();
  const { page, change } = writing;
  const { recordBinding } = page;
  return (
    <>
      <div className="flex items-center gap-3">
        <WorkspacePageIcon
          page={page}
          className={cx("text-dim", embedded ? "size-4.5" : "size-7 stroke-[1.4]")}
        />
        <input
          ref={titleField}
          data-title
          className={
            embedded ? "title min-w-0 flex-1" : "greeting min-w-0 flex-1 rounded-control text-ellipsis"
          }
          aria-label={t("workspaceContent.pageTitle")}
          placeholder={t("workspaceContent.pageTitle")}
          aria-describedby={recordBinding && !embedded ? hintId : undefined}
          autoComplete="off"
          maxLength={MAX_TITLE_LENGTH}
          value={page.title}
          disabled={disabled}
          readOnly={!canWrite || !!recordBinding}
          onChange={(event) => change({ title: event.target.value })}
          onKeyDown={onKeyDown}
        />
      </div>
      <TextFull value={page.title} maxLength={MAX_TITLE_LENGTH} />
      {recordBinding && !embedded && (
        <p id={hintId} className="small quiet mt-1">
          {t("workspacePages.linkedTitleHint")}{" "}
          <LinkButton onClick={() => followReference(zolContentReference(recordBinding))}>
            {t("workspacePages.nameFromRecord")}
          </LinkButton>
        </p>
      )}
    </>
  );
}

/** Leads from the notes on a supplier, venue or the like to its profile. */
export function LibraryProfileLink({ workspaceId, page }: { workspaceId: string; page: ContentPage }) {
  const { t } = useTranslation();
  const workspaceName = useContentNavigation((state) => state.target?.workspaceName);
  const { libraryBinding } = page;
  if (!libraryBinding) return null;
  const { anchor, kind, id } = libraryBinding;
  const open = () =>
    openWorkspaceLibrary(workspaceId, workspaceName ?? workspaceId, {
      reference: anchor,
      query: { kind, id },
    });
  return (
    <LinkButton className="mt-1" onClick={open}>
      {t("tripLibrary.openSource")}
    </LinkButton>
  );
}

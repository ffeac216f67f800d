/*
 * Shows the user's draft beside the saved page when the two have diverged, with a button to keep
 * the draft. Each Version gets its own page and the other one, so titles and tags appear only
 * where they differ, while the text is shown on both sides. Nothing is decided here: the button
 * just calls onKeepDraft.
 */
import { Button } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import { StoredText } from "@renderer/kit/stored-text";
import { NO_VALUE } from "@renderer/records/display-value";
import type { ContentPage } from "@shared/content/types";
import { useTranslation } from "react-i18next";

/**
 * A page with an empty body is shown as its document in indented JSON, so that its content can
 * still be compared.
 */
const textOf = ({ body, document }: ContentPage) => body || JSON.stringify(document, null, 2);

interface VersionProps {
  label: string;
  page: ContentPage;
  other: ContentPage;
}

function Version({ label, page, other }: VersionProps) {
  const { t } = useTranslation();
  // Joined to strings because two arrays with the same tags would never be equal. The order counts
  // too: "a, b" differs from "b, a".
  const [tags, otherTags] = [page, other].map((version) => version.tags.join(", "));
  return (
    <section className="min-w-0">
      <h3 className="label">{label}</h3>
      {page.title !== other.title && (
        <p className="small mb-1 wrap-anywhere">{`${t("workspaceContent.pageTitle")}: ${page.title}`}</p>
      )}
      {tags !== otherTags && (
        <p className="small mb-1 wrap-anywhere">{`${t("contentLibrary.tags")}: ${tags || NO_VALUE}`}</p>
      )}
      <StoredText>{textOf(page)}</StoredText>
    </section>
  );
}

interface DraftConflictProps {
  draft: ContentPage;
  saved: ContentPage;
  onKeepDraft(): void;
}

/** Someone has changed the same while the user was writing: both versions, and the choice. */
export function DraftConflict({ draft, saved, onKeepDraft }: DraftConflictProps) {
  const { t } = useTranslation();
  return (
    <section className="mb-6 grid gap-3">
      <Notice variant="warn">{t("workspaceContent.draftConflict")}</Notice>
      <div className="grid @max-xl/main:grid-cols-1 grid-cols-2 gap-3">
        <Version label={t("hosted.localDraft")} page={draft} other={saved} />
        <Version label={t("hosted.serverVersion")} page={saved} other={draft} />
      </div>
      <Button className="justify-self-start" onClick={onKeepDraft}>
        {t("hosted.keepDraft")}
      </Button>
    </section>
  );
}

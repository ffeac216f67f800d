import { Button } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import { StoredText } from "@renderer/kit/stored-text";
import type { ContentPage } from "@shared/content/types";
import { useTranslation } from "react-i18next";

const textOf = ({ body, document }: ContentPage) => body || JSON.stringify(document, null, 2);

function Version({ title, page }: { title: string; page: ContentPage }) {
  return (
    <section className="min-w-0">
      <h3 className="label">{title}</h3>
      <StoredText>{textOf(page)}</StoredText>
    </section>
  );
}

interface DraftConflictProps {
  draft: ContentPage;
  saved: ContentPage;
  onKeepDraft(): void;
}

/** Someone saved the page while the user was writing: both versions, and the choice. */
export function DraftConflict({ draft, saved, onKeepDraft }: DraftConflictProps) {
  const { t } = useTranslation();
  return (
    <section className="mb-6 grid gap-3">
      <Notice variant="warn">{t("workspaceContent.draftConflict")}</Notice>
      <div className="grid @max-xl/main:grid-cols-1 grid-cols-2 gap-3">
        <Version title={t("hosted.localDraft")} page={draft} />
        <Version title={t("hosted.serverVersion")} page={saved} />
      </div>
      <Button className="justify-self-start" onClick={onKeepDraft}>
        {t("hosted.keepDraft")}
      </Button>
    </section>
  );
}

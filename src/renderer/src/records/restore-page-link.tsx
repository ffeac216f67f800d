import { restoreBranch } from "@renderer/content/restore-page";
import { LinkButton } from "@renderer/kit/button";
import { useState } from "react";
import { useTranslation } from "react-i18next";

interface RestorePageLinkProps {
  workspaceId: string;
  pageId: string;
  /** Tries again what the page was missing for. */
  retry(): unknown;
}

/** Brings back the page that the pages of a record need, and goes on. */
export function RestorePageLink({ workspaceId, pageId, retry }: RestorePageLinkProps) {
  const { t } = useTranslation();
  const [busy, setBusy] = useState(false);

  async function restore() {
    setBusy(true);
    const store = await oruDesktop.content.get(workspaceId).catch(() => null);
    const trashRootId = store?.ok && store.value.pages.find(({ id }) => id === pageId)?.trashRootId;
    if (trashRootId) await restoreBranch(store.value, trashRootId).catch(() => null);
    setBusy(false);
    // Whatever still stands in the way is told by the next try.
    retry();
  }

  return (
    <LinkButton disabled={busy} onClick={restore}>
      {t("workspacePages.restorePage")}
    </LinkButton>
  );
}

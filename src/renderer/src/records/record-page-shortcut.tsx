/*
 * Reads the workspace's content, looks for the page that belongs to the reference, and renders the
 * one button or preview that fits what it finds. The checks run in order: failed read, nothing
 * read yet, page there, page in the trash or no template, and last the offer to create one.
 * Creating goes through `useCall`, whose busy and error states also hold back the view of a found
 * page. The compact form leads to the record's notes, the full one to the page itself.
 */
import { openWorkspacePage, openWorkspaceRecord } from "@renderer/content/guarded-navigation";
import { contentPrivacyLabel } from "@renderer/hosted/content-privacy";
import { Button, LinkButton } from "@renderer/kit/button";
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { useCall } from "@renderer/util/use-call";
import { useLiveRead } from "@renderer/util/use-live-read";
import { recordPageExcerpt } from "@shared/content/record-excerpt";
import { pageForRecord } from "@shared/content/record-owner";
import type { ContentPage } from "@shared/content/types";
import type { ZolReference } from "@shared/content/workspace-references";
import type { TextKey } from "@shared/i18n/translate";
import { hasRecordPageTemplate, recordPageKind } from "@shared/records/workspace-experience";
import type { ZolModel } from "@shared/records/zol-model";
import { useTranslation } from "react-i18next";
import { RestorePageLink } from "./restore-page-link";
import { ZolErrorMessage } from "./zol-error-message";

interface RecordPageShortcutProps {
  workspaceId: string;
  model: ZolModel;
  reference: ZolReference;
  /** The record's. */
  title: string;
  /** Shows the beginning of what is written there. */
  compact?: boolean;
}

/** Leads from a record to the page that is written about it, and sets that page up where there is none. */
export function RecordPageShortcut(props: RecordPageShortcutProps) {
  const { workspaceId, model, reference, title, compact = false } = props;
  const { t } = useTranslation();
  const {
    value: snapshot,
    error: readError,
    loading,
    refresh,
  } = useLiveRead({
    key: workspaceId,
    read: () => oruDesktop.content.get(workspaceId),
    subscribe: (listener) =>
      oruDesktop.content.onChanged((changedId) => {
        // A change that names no workspace may concern this one too, so it counts as a change
        // here.
        if (!changedId || changedId === workspaceId) listener("content");
      }),
    keepsValue: () => false,
  });
  const { busy, error, trashedPageId, call } = useCall();
  const name = model.label ?? "";
  const openNotes = () => void openWorkspaceRecord(workspaceId, name, reference, "notes");
  const openPage = (pageId: string) => void openWorkspacePage(workspaceId, name, pageId);

  async function create() {
    // Kept from before the call, to be compared by identity afterwards. Reading the store directly
    // gives the target of that moment, where a value from the render could be stale once the call
    // has ended.
    const { target } = useContentNavigation.getState();
    // A rejected call is turned into a failed reply, so that it takes the same path as a failure
    // the call reports itself.
    const reply = await call(() =>
      oruDesktop.zol
        .provisionPages(workspaceId, reference)
        .catch(() => ({ ok: false as const, error: "storage" })),
    );
    // Whoever went elsewhere meanwhile stays there.
    if (!reply?.ok || useContentNavigation.getState().target !== target) return;
    if (compact) openNotes();
    else openPage(reply.value);
  }

  // Comes before the check for a snapshot: after a failed first read there is none, and the user
  // would see the disabled loading button instead of a way to retry.
  if (readError)
    return (
      <Button busy={loading} onClick={refresh}>
        {t("workspaceHub.retryPageLink")}
      </Button>
    );
  if (!snapshot) return <Button disabled>{t("workspaceHub.loadingPageLink")}</Button>;

  const page = pageForRecord(snapshot.pages, reference);
  // While a creation runs or after it failed, a page that is already found doesn't count yet. The
  // page can turn up through a content change before the call has replied, and the button with its
  // progress or error would vanish too early.
  if (page && !page.trashRootId && !busy && !error)
    return compact ? (
      <>
        <p className="small quiet">{t(contentPrivacyLabel(snapshot.hosted))}</p>
        <PagePreview page={page} />
        <LinkButton onClick={openNotes}>{t("clientPage.editNotes")}</LinkButton>
      </>
    ) : (
      <Button
        data-tooltip={title}
        aria-label={t("workspaceHub.openNamedPage", { title })}
        onClick={() => openPage(page.id)}
      >
        {t("workspaceHub.openPage")}
      </Button>
    );
  // Nothing can be created here: the page exists but lies in the trash, or the model has no
  // template for this entity. Both lead to the notes, with the label telling which it is.
  if (page?.trashRootId || !hasRecordPageTemplate(model, reference.entity))
    return (
      <Button onClick={openNotes}>
        {t(page?.trashRootId ? "workspaceHub.pageInTrash" : "workspaceHub.linkPage")}
      </Button>
    );

  const isPerson = recordPageKind(model, reference.entity) === "person";
  // Later lines win: with an earlier error and a new try running, the label goes from the create
  // text to the retry text and ends as the creating text.
  let label: TextKey = compact && isPerson ? "recordProfile.addPersonNotes" : "workspaceHub.createLinkedPage";
  if (error) label = "workspaceHub.retryPageSetup";
  if (busy) label = "workspaceHub.creatingPage";
  return (
    <>
      <Button disabled={busy} onClick={create}>
        {t(label)}
      </Button>
      {error && <ZolErrorMessage error={error} />}
      {trashedPageId && <RestorePageLink workspaceId={workspaceId} pageId={trashedPageId} retry={create} />}
    </>
  );
}

function PagePreview({ page }: { page: ContentPage }) {
  const { t } = useTranslation();
  // A ready page with an empty excerpt shows the hint to write something; a page whose file isn't
  // ready says that it is unavailable, so that it isn't taken for an empty one.
  const text =
    page.fileState === "ready"
      ? recordPageExcerpt(page, t) || t("recordProfile.createHint")
      : t("recordProfile.pageUnavailable");
  return <p className="soft wrap-anywhere">{text}</p>;
}

import { personNotesLabel } from "@renderer/hosted/content-privacy";
import { Disclosure } from "@renderer/kit/disclosure";
import { onDemand } from "@renderer/kit/on-demand";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import type { HostedBinding } from "@shared/hosted/hosted-workspace";
import type { TextKey } from "@shared/i18n/translate";
import { useEffect } from "react";
import { useTranslation } from "react-i18next";
import type { PageRole } from "./page-role";
import type { PageWriting } from "./use-page-writing";

const WorkspacePageEditor = onDemand(
  async () => (await import("../editor/workspace-page-editor")).WorkspacePageEditor,
);

function disclosureTitle({ person, client, trip }: PageRole, hosted: HostedBinding | undefined): TextKey {
  if (person) return personNotesLabel(hosted);
  if (client) return "clientPage.notes";
  return trip ? "tripPage.pageWriting" : "travelLibraryHub.pageNotes";
}

interface PageTextProps {
  snapshot: ContentSnapshot;
  savedPage: ContentPage;
  writing: PageWriting;
  role: PageRole;
  disabled: boolean;
  toolsOpen: boolean;
  toolsTarget: HTMLElement | null;
  /** Whether the disclosure is open, if there is one. */
  opened: boolean;
  setOpened(opened: boolean): void;
}

/** The page's writing. Where live records come first, it waits in a disclosure. */
export function PageText(props: PageTextProps) {
  const { t, i18n } = useTranslation();
  const { snapshot, savedPage, writing, role, disabled, toolsOpen, toolsTarget, opened, setOpened } = props;
  const { page, hasDraft, editorKey, textKey, session, edit } = writing;
  // A draft opens it, and the user writes on there once that is saved.
  useEffect(() => {
    if (hasDraft) setOpened(true);
  }, [hasDraft, setOpened]);

  const editor = (
    <WorkspacePageEditor
      key={editorKey + i18n.language}
      textKey={textKey}
      workspaceId={snapshot.workspaceId}
      contentWorkspaceId={snapshot.contentWorkspaceId ?? ""}
      isShared={snapshot.hosted?.visibility === "agency"}
      savedPage={savedPage}
      page={page}
      // Our own drafts have a line for each thing they say.
      lineEnd={savedPage.source?.kind === "template" ? "\n" : " "}
      disabled={disabled}
      toolsTarget={toolsTarget}
      placeholder={role.isAdvisorNotes ? t("recordNotebook.placeholder") : undefined}
      session={session}
      onChange={(document, body) => edit({ document, body })}
    />
  );
  if (!role.isRich && !role.isLibraryHub) return editor;
  return (
    <Disclosure
      className="mt-4"
      title={t(disclosureTitle(role, snapshot.hosted))}
      open={opened || toolsOpen || hasDraft}
      // A draft keeps it open, and so must its save.
      onToggle={(open) => setOpened(open || hasDraft)}
    >
      {editor}
    </Disclosure>
  );
}

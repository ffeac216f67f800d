/*
 * Shows the documents of a workspace or of one record, with search, paging, import and preview.
 * The outer component finds the hosted connection and keys the inner one by account access, so a
 * change of access starts with empty state. The inner one passes the search and page to
 * `useIntakeFiles` and draws either its shared or its private files. Which of the two is shown
 * follows from the kind of workspace, the user's choice and whether the shared read failed.
 */
import { FAMILY_WORKSPACE_ID } from "@renderer/content/family-workspace";
import { contentPrivacyLabel } from "@renderer/hosted/content-privacy";
import { useHostedConnection } from "@renderer/hosted/use-hosted-connection";
import { IntakeImportButton } from "@renderer/intake/intake-import-button";
import { SharedDocumentPreview } from "@renderer/intake/shared-document-preview";
import { Field } from "@renderer/kit/field";
import { Head } from "@renderer/kit/head";
import { Notice } from "@renderer/kit/notice";
import { Select } from "@renderer/kit/select";
import { Toolbar } from "@renderer/kit/toolbar";
import { Waiting } from "@renderer/kit/waiting";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import { personalSpaceOf } from "@shared/content/personal-space";
import type { ContentItem } from "@shared/content/types";
import type { ZolReference } from "@shared/content/workspace-references";
import { hostedIdentity } from "@shared/hosted/hosted-identity";
import type { HostedBinding, HostedConnection } from "@shared/hosted/hosted-workspace";
import type { TextKey } from "@shared/i18n/translate";
import { MAX_INTAKE_SEARCH_LENGTH } from "@shared/intake/file-intake";
import type { ZolDocument } from "@shared/records/zol-record";
import { Search } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { ContentFilePreview } from "./content-file-preview";
import { PendingImports } from "./pending-imports";
import { PrivateFiles } from "./private-files";
import { SharedFiles } from "./shared-files";
import { DOCUMENTS_PER_PAGE, useIntakeFiles } from "./use-intake-files";

interface IntakeFilesPanelProps {
  workspaceId: string;
  /** Only the documents filed on this record. */
  context?: ZolReference;
  /** A section of another view: without the unfinished imports. */
  compact?: boolean;
  /** Otherwise the connection decides whether files can be imported. */
  readOnly?: boolean;
  /** Where the shown store lies. The personal space can be a hosted one without a connection of its own. */
  hosted?: HostedBinding;
}

/** The filed documents of a workspace, or of one of its records. */
export function IntakeFilesPanel(props: IntakeFilesPanelProps) {
  const { connection } = useHostedConnection(props.workspaceId);
  // A new key makes React drop the old `Files` with its search, page, scope and open preview.
  return <Files key={accessOf(connection)} {...props} connection={connection} />;
}

/** Nothing of one account stays on screen for another, or once its access has ended. Being offline ends nothing. */
function accessOf(connection: HostedConnection | null): string {
  if (!connection) return "local";
  const { availability, binding } = connection;
  // Going from connected to offline keeps the same identity, hence the same key and state. Each
  // other availability gives "ended" and clears the panel.
  return availability === "connected" || availability === "offline" ? hostedIdentity(binding) : "ended";
}

/**
 * False without a connection, as the optional chain then gives undefined.
 */
const isFamily = (connection: HostedConnection | null) =>
  connection?.zol?.workspaceId === FAMILY_WORKSPACE_ID;

/**
 * The order matters: the family workspace refuses imports even with `readOnly` set to false, and a
 * given `readOnly` outweighs the connection. With `readOnly` false and an offline connection, for
 * example, the import button is still shown.
 */
function canImport(connection: HostedConnection | null, readOnly: boolean | undefined): boolean {
  if (isFamily(connection)) return false;
  if (readOnly !== undefined) return !readOnly;
  // Without a connection the workspace is a local one, which needs no capability.
  return (
    !connection ||
    (connection.availability === "connected" && connection.capabilities.includes("content:write"))
  );
}

/**
 * Explains why the shared files couldn't be read. The family case has to be tested first, since it
 * has a connection too and would otherwise get the offline text.
 */
function failureText(connection: HostedConnection | null): TextKey {
  if (isFamily(connection)) return "family.filesCoverageGap";
  return connection ? "hosted.offlineFiles" : "intake.disconnected";
}

/** Outlasts a reload of the list it was opened from. */
type Preview = { storeId: string; item: ContentItem } | { document: ZolDocument };

type Scope = "shared" | "private";

function Files({
  workspaceId,
  context,
  compact = false,
  readOnly,
  hosted,
  connection,
}: IntakeFilesPanelProps & { connection: HostedConnection | null }) {
  const { t } = useTranslation();
  const [typed, setTyped] = useState("");
  // A space typed before or after the words doesn't change the search, while the field keeps
  // showing it.
  const search = typed.trim();
  // Stays undefined until the user picks one, so that the default can still change with the
  // outcome of the read.
  const [chosenScope, setScope] = useState<Scope>();
  // Counts from zero. When the total shrinks, it is moved back during render: with ten documents
  // to a page, page 2 and a total of 20, 2 × 10 >= 20 holds and the page becomes 1. A total of 0
  // gives page 0, where the check no longer applies, so it can't loop.
  const [page, setPage] = useState(0);
  const [preview, setPreview] = useState<Preview>();
  const closePreview = () => setPreview(undefined);
  const isShared = hosted?.visibility === "agency";
  // Nobody else has anything to do with the user's own space.
  const isPrivate = workspaceId === PERSONAL_CONTENT_WORKSPACE_ID || hosted?.visibility === "personal";
  // In an agency workspace the user's private files lie in a separate personal space. Elsewhere
  // they are in the workspace itself. Previews of private files must use this ID too.
  const privateStoreId = isShared ? personalSpaceOf(workspaceId) : workspaceId;
  const files = useIntakeFiles({ workspaceId, privateStoreId, context, search, page });
  // The last page went with its last document.
  if (!files.failed && page > 0 && page * DOCUMENTS_PER_PAGE >= files.total)
    setPage(Math.max(0, Math.ceil(files.total / DOCUMENTS_PER_PAGE) - 1));
  // A folder without an agency has only its own files, which its user wants to see at once.
  const hasShared = context !== undefined || isShared || !files.failed;
  // A private workspace ignores any choice. Otherwise the user's choice wins, then the default: a
  // folder with no record, no agency and a failed shared read opens on "private", any other on
  // "shared".
  const scope = isPrivate ? "private" : (chosenScope ?? (hasShared ? "shared" : "private"));
  const importable = canImport(connection, readOnly);
  // The text for an empty store is used only when the user could import something and isn't
  // searching. A search without hits gets the general one.
  const emptyText = t(importable && !search ? "intake.empty" : "contentLibrary.empty");

  // Goes back to the first page, since the old page number belongs to the old results and may lie
  // past the end of the new ones.
  function searchFor(text: string) {
    setTyped(text);
    setPage(0);
  }

  // The two kinds of files open from different stores: private ones from `privateStoreId`, page
  // files from the workspace. Filed documents carry no store ID in the preview and are opened with
  // the panel's own workspace.
  function list() {
    if (files.loading) return <Waiting>{t("workspaceContent.loading")}</Waiting>;
    if (scope === "private")
      return (
        <PrivateFiles
          files={files.privateFiles}
          emptyText={emptyText}
          onOpen={(item) => setPreview({ storeId: privateStoreId, item })}
        />
      );
    return (
      <SharedFiles
        {...files}
        searched={search !== ""}
        emptyText={emptyText}
        page={page}
        onPage={setPage}
        onOpenDocument={(document) => setPreview({ document })}
        onOpenFile={(item) => setPreview({ storeId: workspaceId, item })}
      />
    );
  }

  // The scope can't be chosen for a record or in a private space, where there is just one to show.
  // The failure notice is left out in the private scope, as the private files can be listed
  // without the shared ones. `"item" in preview` tells the two preview types apart.
  return (
    <section aria-label={t("intake.files")}>
      <Head of={compact ? "tab" : "page"} title={t("intake.files")}>
        {importable && <IntakeImportButton workspaceId={workspaceId} />}
      </Head>
      {!compact && files.pending.length > 0 && (
        <PendingImports workspaceId={workspaceId} batches={files.pending} />
      )}
      <Toolbar className="mb-3">
        <Field
          className="max-w-96"
          type="search"
          icon={Search}
          aria-label={t("intake.search")}
          placeholder={t("intake.search")}
          maxLength={MAX_INTAKE_SEARCH_LENGTH}
          value={typed}
          onChange={(event) => searchFor(event.target.value)}
        />
        {isPrivate && <span className="small quiet self-center">{t(contentPrivacyLabel(hosted))}</span>}
        {!context && !isPrivate && (
          <Select<Scope>
            aria-label={t("intake.visibility")}
            value={scope}
            options={[
              { value: "shared", label: t("intake.shared") },
              { value: "private", label: t(isShared ? "hosted.personal" : contentPrivacyLabel(hosted)) },
            ]}
            onChange={setScope}
          />
        )}
      </Toolbar>
      {files.failed && scope === "shared" && (
        <Notice variant="warn" className="mb-3">
          {t(failureText(connection))}
        </Notice>
      )}
      {list()}
      {preview && "item" in preview && (
        <ContentFilePreview workspaceId={preview.storeId} item={preview.item} onClose={closePreview} />
      )}
      {preview && "document" in preview && (
        <SharedDocumentPreview workspaceId={workspaceId} file={preview.document} close={closePreview} />
      )}
    </section>
  );
}

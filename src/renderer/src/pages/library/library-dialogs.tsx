import { Field } from "@renderer/kit/field";
import { Fields } from "@renderer/kit/fields";
import { FormDialog } from "@renderer/kit/form-dialog";
import { SelectField } from "@renderer/kit/select-field";
import { MAX_TITLE_LENGTH } from "@shared/content/content-model";
import type { LibraryEntry } from "@shared/content/types";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { ContentFileOrganizer } from "../files/content-file-organizer";
import { ContentFilePreview } from "../files/content-file-preview";
import type { FileRow, PageRow } from "./library-rows";
import { openContentPage } from "./open-content-page";
import { destinationChoices } from "./store-choices";
import type { Library } from "./use-library";

/** Holds the row as it was when the user began. */
export type LibraryDialog =
  { kind: "preview" | "organize" | "rename"; row: FileRow } | { kind: "template"; row: PageRow };

interface DialogProps {
  actions: Library;
  onClose(): void;
}

/** What a row of the library has opened. */
export function LibraryDialogs({ dialog, ...props }: DialogProps & { dialog: LibraryDialog }) {
  const { actions, onClose } = props;
  if (dialog.kind === "template") return <TemplateDialog row={dialog.row} {...props} />;
  const { kind, row } = dialog;
  if (kind === "rename") return <RenameFileDialog row={row} {...props} />;
  const file = { workspaceId: row.store.id, item: row.content, onClose };
  if (kind === "organize") return <ContentFileOrganizer {...file} onSaved={actions.refresh} />;
  return <ContentFilePreview {...file} />;
}

function RenameFileDialog({ row, actions, onClose }: DialogProps & { row: FileRow }) {
  const { t } = useTranslation();
  const { id, revision: expectedRevision } = row.content;
  const [name, setName] = useState(row.content.name);
  const { busy, error, change } = actions;

  async function save() {
    const reply = await change(() =>
      oruDesktop.content.command(row.store.id, { type: "rename-file", id, expectedRevision, name }),
    );
    if (reply?.ok) onClose();
  }

  return (
    <FormDialog
      title={t("workspacePages.rename")}
      dismissLabel={t("common.close")}
      submitLabel={t("contentLibrary.save")}
      busy={busy}
      locked={busy}
      invalid={!name.trim()}
      failure={error && t("contentLibrary.failed", { code: error })}
      onSubmit={save}
      onClose={onClose}
    >
      <Field
        label={t("app.picker.fileName")}
        maxLength={MAX_TITLE_LENGTH}
        value={name}
        onChange={(event) => setName(event.target.value)}
        onFocus={(event) => event.target.select()}
        data-autofocus
      />
    </FormDialog>
  );
}

function TemplateDialog({ row, actions, onClose }: DialogProps & { row: PageRow }) {
  const { t } = useTranslation();
  const { store } = row;
  const { library, busy, error, change } = actions;
  const current = library?.workspaces.find(({ id }) => id === store.id)?.pages;
  // Has somebody corrected it meanwhile, the next try takes it as it is now.
  const template = (error === "conflict" && current?.find(({ id }) => id === row.content.id)) || row.content;
  const [destination, setDestination] = useState(store.id);
  // The same for every try, so that a page which was made after all is not made twice.
  const [operationId] = useState(() => crypto.randomUUID());
  const stores: LibraryEntry[] = library?.workspaces ?? [];

  async function create() {
    const { id, revision } = template;
    const reply = await change(() =>
      oruDesktop.content.fromTemplate(store.id, id, revision, destination, operationId),
    );
    if (!reply?.ok) return;
    const { workspaceId, pageId } = reply.value;
    onClose();
    openContentPage(workspaceId, stores.find((entry) => entry.id === workspaceId)?.name ?? "", pageId);
  }

  return (
    <FormDialog
      title={t("contentLibrary.createFromTemplate")}
      line={t("contentLibrary.templateRevision", { name: template.title, revision: template.revision })}
      dismissLabel={t("common.close")}
      submitLabel={t("contentLibrary.useTemplate")}
      busy={busy}
      locked={busy}
      failure={error && t("contentLibrary.failed", { code: error })}
      onSubmit={create}
      onClose={onClose}
    >
      <Fields>
        <SelectField
          label={t("contentLibrary.destination")}
          span="full"
          value={destination}
          options={destinationChoices(stores, t)}
          onChange={setDestination}
        />
      </Fields>
    </FormDialog>
  );
}

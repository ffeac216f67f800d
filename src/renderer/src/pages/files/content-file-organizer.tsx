/*
 * Lets the user choose an owner and a category for one stored file and sends both in a single
 * command. The possible owners come from a read of the workspace's content, and until that
 * succeeds the fields are disabled and the form counts as invalid. A successful save tells the
 * caller first and then closes; otherwise the dialog stays open with the choices as they were.
 */
import { fileCategoryChoices } from "@renderer/intake/file-category-label";
import { Fields } from "@renderer/kit/fields";
import { FormDialog } from "@renderer/kit/form-dialog";
import { SelectField } from "@renderer/kit/select-field";
import { useCall } from "@renderer/util/use-call";
import type { FileCategory } from "@shared/content/content-model";
import type { ContentItem } from "@shared/content/types";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { contentReply } from "../content-reply";
import { useContentRead } from "../use-content-read";
import { isOwner, ownerChoices } from "./file-owners";

interface ContentFileOrganizerProps {
  workspaceId: string;
  item: ContentItem;
  onClose(): void;
  onSaved(): void;
}

/** Files a document under a page or booking, with its type. */
export function ContentFileOrganizer({ workspaceId, item, onClose, onSaved }: ContentFileOrganizerProps) {
  const { t } = useTranslation();
  const store = useContentRead(workspaceId, () => oruDesktop.content.get(workspaceId));
  // Undefined while the read is under way and also when it failed; only the second case gives a
  // failure to show.
  const snapshot = store?.ok ? store.value : undefined;
  // The select works with strings, so "" stands for a file without an owner, and save turns it
  // back into null.
  const [owner, setOwner] = useState(item.subjectId ?? "");
  const [category, setCategory] = useState(item.category);
  const { busy, error, call } = useCall();
  // An error of the save hides one of the read, as there is room for one.
  const failure = error ?? (store?.ok === false ? store.error : null);

  async function save() {
    const { id, revision: expectedRevision } = item;
    // The revision is the one this dialog was given, so the command names the state of the file
    // that the user's choice was based on.
    const place = { type: "place", id, expectedRevision, subjectId: owner || null, category } as const;
    const reply = await call(() => contentReply(() => oruDesktop.content.command(workspaceId, place)));
    if (!reply?.ok) return;
    onSaved();
    onClose();
  }

  return (
    <FormDialog
      title={t("travelPages.organizeFile")}
      line={item.name}
      dismissLabel={t("common.close")}
      submitLabel={t("contentLibrary.save")}
      busy={busy}
      locked={busy}
      invalid={!snapshot || !isOwner(snapshot, owner)}
      failure={failure && t("contentLibrary.failed", { code: failure })}
      onSubmit={save}
      onClose={onClose}
    >
      <Fields disabled={!snapshot}>
        <SelectField
          label={t("workspaceContent.fileUnder")}
          span="full"
          value={owner}
          options={ownerChoices(snapshot, owner, t)}
          onChange={setOwner}
        />
        <SelectField<FileCategory>
          label={t("travelPages.fileCategory")}
          span="full"
          value={category}
          options={fileCategoryChoices(t)}
          onChange={setCategory}
        />
        <p className="small quiet">{t("travelPages.filingDescription")}</p>
      </Fields>
    </FormDialog>
  );
}

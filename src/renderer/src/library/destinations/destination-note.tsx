import { type ZolReference, zolIdentity } from "@shared/content/workspace-references";
import { useTranslation } from "react-i18next";
import { NoteEditor, type NoteProps } from "../note-editor";

export const destinationNoteKey = (workspaceId: string, reference: ZolReference) =>
  JSON.stringify(["destination-note", workspaceId, zolIdentity(reference)]);

/** Begins the workspace's own guide to a place. */
export function DestinationNote({ reference, ...editor }: NoteProps & { reference: ZolReference }) {
  const { t } = useTranslation();
  const { workspaceId } = editor;
  return (
    <NoteEditor
      {...editor}
      draftKey={destinationNoteKey(workspaceId, reference)}
      save={(note) => oruDesktop.zol.saveDestinationGuide(workspaceId, { reference, note })}
      saveLabel={t("destinations.saveGuide")}
      placeholder={t("destinations.notePlaceholder")}
      hint={t("destinations.noteHint")}
    />
  );
}

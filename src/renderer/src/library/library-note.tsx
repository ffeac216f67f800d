import type { LibraryQuery } from "@shared/records/travel-library";
import { useTranslation } from "react-i18next";
import { NoteEditor, type NoteProps } from "./note-editor";

interface LibraryNoteProps extends NoteProps {
  /** Names an item. */
  library: LibraryQuery;
}

/** The workspace's first note on an item of the travel library, from whichever place it was found. */
export function LibraryNote({ library, ...editor }: LibraryNoteProps) {
  const { t } = useTranslation();
  const { workspaceId } = editor;
  const { reference, query } = library;
  return (
    <NoteEditor
      {...editor}
      draftKey={JSON.stringify([
        "library-note",
        workspaceId,
        reference.authorityId,
        reference.workspaceId,
        query.kind,
        query.id,
      ])}
      save={(note) => oruDesktop.zol.saveLibraryNote(workspaceId, { ...library, note })}
      saveLabel={t("travelLibrary.saveNotes")}
    />
  );
}

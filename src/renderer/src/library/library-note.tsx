import type { LibraryQuery } from "@shared/records/travel-library";
import { useTranslation } from "react-i18next";
import { NoteEditor, type NoteProps } from "./note-editor";

/** From whichever place the item was found. */
export const libraryNoteKey = (workspaceId: string, { reference, query }: LibraryQuery) =>
  JSON.stringify([
    "library-note",
    workspaceId,
    reference.authorityId,
    reference.workspaceId,
    query.kind,
    query.id,
  ]);

interface LibraryNoteProps extends NoteProps {
  /** Names an item. */
  library: LibraryQuery;
}

/** The workspace's first note on an item of the travel library, from whichever place it was found. */
export function LibraryNote({ library, ...editor }: LibraryNoteProps) {
  const { t } = useTranslation();
  const { workspaceId } = editor;
  // The host reads the item again for it, which is no reason to ask its source once more.
  const { refresh: _, ...saved } = library;
  return (
    <NoteEditor
      {...editor}
      draftKey={libraryNoteKey(workspaceId, library)}
      save={(note) => oruDesktop.zol.saveLibraryNote(workspaceId, { ...saved, note })}
      saveLabel={t("travelLibrary.saveNotes")}
    />
  );
}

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
  // The host reads the item again for it, which is no reason to ask its source once more.
  const { refresh: _, ...saved } = library;
  const { reference, query } = saved;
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
      save={(note) => oruDesktop.zol.saveLibraryNote(workspaceId, { ...saved, note })}
      saveLabel={t("travelLibrary.saveNotes")}
    />
  );
}

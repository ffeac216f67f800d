import type { PageDocument } from "@shared/content/page-document";
import { i18n } from "@shared/i18n/translate";
import { type RefObject, useEffectEvent, useLayoutEffect, useRef } from "react";
import { createChangeReporter } from "./change-reporter";
import type { PageEditor } from "./editor-schema";
import type { EditorSession } from "./editor-session";
import { cursorOf, isSameCursor, restoreCursor } from "./kept-cursor";
import { giveOwnIds } from "./own-ids";

interface SessionContext {
  editor: PageEditor;
  session: RefObject<EditorSession>;
  /** As the page was when the editor opened it. */
  document: PageDocument | null;
  disabled: boolean;
  /** The page's store, if others read it. */
  sharedStore: string | undefined;
  /** Another one with each text that didn't come from this editor. */
  textKey: string;
  /** Has the editor go on with that. */
  takeText(): void;
  onChange(document: PageDocument, body: string): void;
}

/** A line that was gone may be there again, as on another branch. */
function rememberCursor(editor: PageEditor, session: EditorSession): void {
  if (!editor.isFocused()) return;
  const now = cursorOf(editor);
  const { lost } = session;
  session.cursor = lost && isSameCursor(lost.now, now) ? lost.cursor : now;
}

/** Unless the user has gone on to something else. */
function goOn(editor: PageEditor, session: EditorSession): void {
  const { cursor } = session;
  session.cursor = null;
  if (!cursor || (document.activeElement !== document.body && !editor.isFocused())) return;
  if (cursor === "end") editor._tiptapEditor.commands.setTextSelection(Infinity);
  else if (!restoreCursor(editor, cursor)) session.lost = { cursor, now: cursorOf(editor) };
  editor.focus();
}

/** Reports what changes in a mounted editor, and lets the user write on where a save interrupted them. */
export function useEditorSession(context: SessionContext): void {
  const { editor, session, disabled, textKey } = context;
  const shownText = useRef(textKey);
  const report = useEffectEvent(context.onChange);
  const start = useEffectEvent(() =>
    createChangeReporter(editor, context.document ?? [], report, context.sharedStore),
  );

  const takeText = useEffectEvent(context.takeText);

  useLayoutEffect(() => {
    if (shownText.current !== textKey) {
      shownText.current = textKey;
      takeText();
      goOn(editor, session.current);
    }
    const { schedule, flush, reportUnchanged } = start();
    const unsubscribe = editor.onChange(schedule);
    // A draft of an earlier version may still wait for that.
    giveOwnIds(editor);
    Object.assign(session.current, { flush, reportUnchanged });
    // The window may close, and another language rebuilds the editor.
    window.addEventListener("pagehide", flush);
    i18n.on("languageChanged", flush);
    return () => {
      flush();
      rememberCursor(editor, session.current);
      unsubscribe();
      window.removeEventListener("pagehide", flush);
      i18n.off("languageChanged", flush);
    };
  }, [editor, session, textKey]);

  // Not by the view's own property, with which it would draw every block anew. A locked editor loses the focus.
  useLayoutEffect(() => {
    if (disabled) rememberCursor(editor, session.current);
    editor.isEditable = !disabled;
    if (!disabled) goOn(editor, session.current);
  }, [editor, session, disabled]);
}

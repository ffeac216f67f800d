import type { KeptCursor } from "./kept-cursor";

/** What a page keeps while its editor is rebuilt, or goes on with a newer text. */
export interface EditorSession {
  /** Has the editor report at once what was typed a moment ago. */
  flush(): void;
  /** Has it report a text that is as it was, too, so that the user can save it. */
  reportUnchanged?(): void;
  /** Where the user was writing, or is to write on. */
  cursor: KeptCursor | "end" | null;
  /** The last one whose line was gone, and where the user was put instead. */
  lost?: { cursor: KeptCursor; now: KeptCursor };
}

/** What a page keeps while its editor is rebuilt, as after a save. */
export interface EditorSession {
  /** Has the editor report at once what was typed a moment ago. */
  flush(): void;
  /** Where the cursor was, if the user was writing. */
  cursor: { from: number; to: number } | null;
}

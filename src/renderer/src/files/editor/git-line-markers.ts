import { HUNK_HEADER } from "@shared/git/git-diff";

export interface GitLineMarker {
  /** In the file on disk, counted from 1. */
  line: number;
  kind: "added" | "modified" | "deleted";
}

/** In each run of changes, as many lines as were removed count as modified; a surplus of removals marks the next line. */
export function parseGitLineMarkers(diff: string): GitLineMarker[] {
  const markers: GitLineMarker[] = [];
  let line = 1;
  let inHunk = false;
  let added = 0;
  let removed = 0;

  function endRun(): void {
    for (let index = 0; index < added; index++)
      markers.push({ line: line++, kind: index < removed ? "modified" : "added" });
    if (removed > added) markers.push({ line, kind: "deleted" });
    added = 0;
    removed = 0;
  }

  for (const text of diff.split("\n")) {
    const header = HUNK_HEADER.exec(text);
    if (header) {
      const [, , start, count] = header;
      endRun();
      // A hunk that only removes names the line before the removal.
      line = Math.max(1, Number(start) + (count === "0" ? 1 : 0));
      inHunk = true;
    } else if (text.startsWith("diff --git ")) {
      endRun();
      inHunk = false;
    } else if (inHunk && text.startsWith("+")) added++;
    else if (inHunk && text.startsWith("-")) removed++;
    else if (inHunk && text.startsWith(" ")) {
      endRun();
      line++;
    }
  }
  endRun();
  return markers;
}

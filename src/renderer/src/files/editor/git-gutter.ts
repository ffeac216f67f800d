import {
  type Extension,
  MapMode,
  type Range,
  RangeSet,
  StateEffect,
  StateField,
  type Text,
  type Transaction,
} from "@codemirror/state";
import { EditorView, GutterMarker, gutter } from "@codemirror/view";
import type { GitLineMarker } from "./git-line-markers";

class GitGutterMarker extends GutterMarker {
  // Unlike the library's marks, these belong to the text after their place: they move and vanish with it.
  override startSide = 1;
  override endSide = 1;
  override mapMode = MapMode.TrackAfter;

  constructor(
    readonly kind: GitLineMarker["kind"],
    /** It belongs after the last line. */
    readonly atEnd = false,
  ) {
    super();
  }

  override eq(other: GitGutterMarker): boolean {
    return this.kind === other.kind && this.atEnd === other.atEnd;
  }

  override toDOM(): HTMLElement {
    const mark = document.createElement("div");
    mark.className = `cm-git-marker cm-git-${this.kind}${this.atEnd ? " cm-git-at-end" : ""}`;
    mark.ariaHidden = "true";
    return mark;
  }
}

type Marks = RangeSet<GitGutterMarker>;

function place(markers: readonly GitLineMarker[], text: Text): Marks {
  const ranges = markers.map(({ line, kind }) =>
    new GitGutterMarker(kind, line > text.lines).range(text.line(Math.min(line, text.lines)).from),
  );
  return RangeSet.of(ranges, true);
}

/** Only the marks on edited lines can have left their line's start; a new file has one on every line. */
function follow(marks: Marks, { changes, newDoc }: Transaction): Marks {
  let moved = marks.map(changes);
  changes.iterChangedRanges((_fromBefore, _toBefore, from, to) => {
    const isAstray = (at: number) => newDoc.lineAt(at).from !== at;
    const add: Range<GitGutterMarker>[] = [];
    moved.between(from, to, (at, _to, mark) => {
      if (isAstray(at)) add.push(mark.range(newDoc.lineAt(at).from));
    });
    if (add.length > 0)
      moved = moved.update({
        add,
        sort: true,
        filter: (at) => !isAstray(at),
        filterFrom: from,
        filterTo: to,
      });
  });
  return moved;
}

export const setGitLineMarkers = StateEffect.define<readonly GitLineMarker[]>();

export const gitLineMarkers = StateField.define<Marks>({
  create: () => RangeSet.empty,
  update(marks, transaction) {
    const effect = transaction.effects.findLast((effect) => effect.is(setGitLineMarkers));
    if (effect) return place(effect.value, transaction.newDoc);
    return transaction.docChanged ? follow(marks, transaction) : marks;
  },
});

export const gitGutter: Extension = [
  gitLineMarkers,
  gutter({
    class: "cm-git-gutter",
    markers: (view) => view.state.field(gitLineMarkers),
    initialSpacer: () => new GitGutterMarker("added"),
  }),
  EditorView.baseTheme({
    ".cm-git-gutter": { width: "8px" },
    ".cm-git-gutter .cm-gutterElement": { position: "relative" },
    ".cm-git-marker": { position: "absolute", top: 0, left: "2px", width: "3px", height: "100%" },
    ".cm-git-added": { background: "var(--color-success)" },
    ".cm-git-modified": { background: "var(--color-info)" },
    ".cm-git-deleted": {
      top: "-3px",
      width: "5px",
      height: "6px",
      background: "var(--color-error)",
      clipPath: "polygon(0 0, 100% 50%, 0 100%)",
    },
    ".cm-git-deleted.cm-git-at-end": { top: "auto", bottom: "-3px" },
  }),
];

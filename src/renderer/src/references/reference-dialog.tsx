/*
 * Draws the preview of one reference as a drawer and publishes its width for the rest of the
 * window. A hosted record is handed to `recordDetails` as soon as a workspace is known, without
 * waiting for the reference to be resolved. Anything else waits for that and then shows a file or
 * document excerpt with its backlinks, or the reason why there is none. The resolution also
 * supplies the title, the workspace name and the page that the buttons open.
 */
import { Button } from "@renderer/kit/button";
import { IconButton } from "@renderer/kit/icon-button";
import { ResizeHandle } from "@renderer/kit/resize-handle";
import { SideHead } from "@renderer/kit/side-head";
import { useEscape } from "@renderer/kit/use-escape";
import { Waiting } from "@renderer/kit/waiting";
import type { ReferenceResolution } from "@shared/content/types";
import {
  type ContentReference,
  type ZolReference,
  zolRecordReference,
} from "@shared/content/workspace-references";
import type { Translate } from "@shared/i18n/translate";
import { X } from "lucide-react";
import { type ReactNode, useEffect, useLayoutEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { useContentWorkspace } from "./content-workspace";
import { FileExcerpt } from "./file-excerpt";
import { followReference, navigate, pageReference, sourcePage } from "./follow-reference";
import { ReferenceBacklinks } from "./reference-backlinks";
import { ReferenceExcerpt } from "./reference-excerpt";
import { UNRESOLVED_TEXTS, useReference } from "./use-reference";

const INITIAL_WIDTH = 420;
const MIN_WIDTH = 300;
/**
 * Limits dragging only; the width is not worked out again from it when the window changes.
 */
const MAX_WINDOW_SHARE = 0.6;

/**
 * Narrowed to the one state that has a title, a workspace and content to show.
 */
type Ready = Extract<ReferenceResolution, { state: "ready" }>;

interface ReferenceDialogProps {
  reference: ContentReference;
  /** Draws a hosted record, which the areas above this one know how to do. */
  recordDetails(workspaceId: string, record: ZolReference): ReactNode;
  /**
   * Called by the close button, by Escape, and when the workspace of a hosted record is left.
   */
  onClose(): void;
}

/** Shows one reference at the right edge of the window, which keeps that width free of content. */
export function ReferenceDialog({ reference, recordDetails, onClose }: ReferenceDialogProps) {
  const { t } = useTranslation();
  const [width, setWidth] = useState(INITIAL_WIDTH);
  // Leaves at least 24 pixels of the window uncovered even without dragging: a width of 420 in a
  // window of 400 is drawn as 376.
  const shownWidth = `min(${width}px, 100vw - 24px)`;
  const workspaceId = useContentWorkspace(reference);
  const resolved = useReference(reference);
  // Undefined both while resolving and when resolving failed, so the head then falls back to a
  // general title.
  const ready = resolved?.state === "ready" ? resolved : undefined;
  useFreeWidth(shownWidth);
  useEscape(onClose);
  // A record goes with the workspace that it was opened in: the next one doesn't know it.
  const [openedIn] = useState(workspaceId);
  // `openedIn` keeps its first value, as its setter isn't taken. References of other kinds stay
  // open when the workspace changes.
  const isLeft = reference.authority === "zol" && workspaceId !== openedIn;
  // Closing waits for an effect, because it changes state outside this component, which must not
  // happen during a render.
  useEffect(() => {
    if (isLeft) onClose();
  }, [isLeft, onClose]);

  // The drawer's left edge moves, so a negative delta widens it: 420 with -50 gives 470. In a
  // window 1000 wide it stops at 600. In one 400 wide the share would be 240, but the minimum is
  // applied last and 300 wins.
  const resize = (delta: number) =>
    setWidth((wide) => Math.max(MIN_WIDTH, Math.min(wide - delta, innerWidth * MAX_WINDOW_SHARE)));

  return (
    <aside
      className="fixed inset-y-0 right-0 z-(--z-drawer) flex border-border border-l bg-margin"
      style={{ width: shownWidth }}
      aria-label={t("contentReferences.preview")}
    >
      <ResizeHandle onResize={resize} />
      <div className="flex min-w-0 flex-1 flex-col">
        <SideHead title={ready?.title || t("contentReferences.reference")}>
          <IconButton icon={X} size="short" className="end" label={t("common.close")} onClick={onClose} />
        </SideHead>
        <p className="small quiet px-4 pb-2 wrap-anywhere">
          {[ready?.workspaceName, kindText(reference, t)].filter(Boolean).join(" · ")}
        </p>
        <div className="scroll grid flex-1 grid-cols-1 content-start gap-4 px-4 pt-2 pb-6">
          {reference.authority === "zol" && workspaceId ? (
            recordDetails(workspaceId, zolRecordReference(reference))
          ) : (
            <Target reference={reference} resolved={resolved} />
          )}
          {ready && reference.authority === "zol" && ready.boundPageId && (
            <Button className="justify-self-start" onClick={() => navigate(reference, ready)}>
              {t("zol.openNotes")}
            </Button>
          )}
        </div>
      </div>
    </aside>
  );
}

/** The window's layout reads this width. */
function useFreeWidth(width: string): void {
  // A layout effect runs before the browser paints, so the drawer and the content beside it change
  // in the same frame. The cleanup gives the room back when the drawer closes.
  useLayoutEffect(() => {
    const { style } = document.documentElement;
    style.setProperty("--content-inspector-width", width);
    return () => void style.removeProperty("--content-inspector-width");
  }, [width]);
}

function kindText({ authority, revision }: ContentReference, t: Translate): string {
  // Tested first, so the revision of a hosted record plays no part in the text.
  if (authority === "zol") return t("zol.liveRead");
  // A revision above 0 names a fixed one, so 3 is shown as revision 3, while 0 is shown as the
  // saved preview.
  return revision > 0 ? t("changes.revision", { revision }) : t("contentReferences.savedPreview");
}

/** The page may still say what stood in the part that has gone. */
const pageOf = ({ workspaceId, itemId }: ContentReference) => pageReference(workspaceId, itemId);

/**
 * No resolution yet means waiting. Of the unresolved states only a missing block offers a way on:
 * `followReference` resolves the page anew, and shows it in the preview if it can't be opened.
 */
function Target({ reference, resolved }: { reference: ContentReference; resolved?: ReferenceResolution }) {
  const { t } = useTranslation();
  if (!resolved) return <Waiting>{t("workspaceContent.loading")}</Waiting>;
  if (resolved.state === "ready") return <ReadyTarget reference={reference} resolved={resolved} />;
  return (
    <>
      <p role="status">{t(UNRESOLVED_TEXTS[resolved.state])}</p>
      {resolved.state === "missing-block" && (
        <Button className="justify-self-start" onClick={() => followReference(pageOf(reference))}>
          {t("contentLibrary.openPage")}
        </Button>
      )}
    </>
  );
}

/**
 * A file is read at the revision that the resolution gives, not at the one in the reference. The
 * button speaks of the current page when the reference has a fixed revision, because `navigate`
 * passes no revision on.
 */
function ReadyTarget({ reference, resolved }: { reference: ContentReference; resolved: Ready }) {
  const { t } = useTranslation();
  // Files have no source page, so they get no button. Hosted records are left out because the
  // dialog draws a button for their page itself.
  const hasSource = reference.authority !== "zol" && sourcePage(reference, resolved);
  return (
    <>
      <div className="grid gap-2 rounded-card border border-border p-3">
        {reference.targetKind === "file" ? (
          <FileExcerpt
            workspaceId={resolved.workspaceId}
            itemId={reference.itemId}
            revision={resolved.revision}
          />
        ) : (
          <ReferenceExcerpt document={resolved.document} body={resolved.body} />
        )}
        {resolved.truncated && <p className="small quiet">{t("contentReferences.truncated")}</p>}
      </div>
      {hasSource && (
        <Button className="justify-self-start" onClick={() => navigate(reference, resolved)}>
          {t(reference.revision > 0 ? "contentReferences.openCurrent" : "contentReferences.openSource")}
        </Button>
      )}
      <ReferenceBacklinks reference={reference} />
    </>
  );
}

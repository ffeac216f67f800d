import { draftKey, readDraft } from "@renderer/content/drafts";
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import type { ContentNavigationTarget, PageAction } from "@renderer/navigation/navigation-target";
import { readLocal } from "@renderer/util/local-storage";
import { keepText } from "@renderer/util/unsaved-text";
import { travelRole } from "@shared/content/travel-templates";
import type { ContentSnapshot } from "@shared/content/types";
import { useEffect, useState } from "react";
import type { PanelProps } from "../snapshot-store";
import { pageAncestors } from "./page-tree";

/** Something to do once with a page, as soon as it is shown. */
export interface PageIntent {
  id: string;
  action: PageAction;
  /** Tells one request from the next. */
  at: number;
}

type BoardTab = "page" | "library" | "records" | "trash";

const TABS: Record<PanelProps["mode"], BoardTab> = { pages: "page", files: "library", explorer: "records" };

const storageKey = ({ workspaceId, contentWorkspaceId }: ContentSnapshot) =>
  `content-active-page:${workspaceId}:${contentWorkspaceId}`;

function firstPage(snapshot: ContentSnapshot): string {
  const workspacePage = snapshot.pages.find((page) => !page.trashRootId && travelRole(page) === "workspace");
  return readLocal(storageKey(snapshot)) ?? workspacePage?.id ?? "home";
}

/** Where the user is in the board: what they chose last, or were sent to. */
export function useBoardPlace(snapshot: ContentSnapshot, { mode, pageId, action }: PanelProps) {
  const target = useContentNavigation((state) => state.target);
  const visit = target?.section === "pages" && target.workspaceId === snapshot.workspaceId ? target : null;
  const [activeId, setActiveId] = useState(() => pageId ?? firstPage(snapshot));
  const [tab, setTab] = useState(TABS[mode]);
  const [intent, setIntent] = useState<PageIntent | null>(() =>
    action ? { id: activeId, action, at: 0 } : null,
  );

  // While drawing, so that no page is built only to be left at once.
  const [followed, setFollowed] = useState<{ mode: string; pageId?: string; visit: typeof visit }>();
  if (!followed || followed.mode !== mode || followed.pageId !== pageId || followed.visit !== visit) {
    setFollowed({ mode, pageId, visit });
    if (followed && (followed.mode !== mode || followed.pageId !== pageId)) {
      setTab(TABS[mode]);
      // Whoever comes back to a page that was to be named has done so.
      setIntent(null);
      if (pageId) setActiveId(pageId);
    }
    if (visit && followed?.visit !== visit) follow(visit);
  }

  /** A visit that the user comes back to shows the page they left, and asks for nothing again. */
  function follow({ nonce, pageId: sentTo, action }: ContentNavigationTarget) {
    const left = useContentNavigation.getState().visits[nonce]?.pageId;
    const id = left ?? sentTo;
    if (!id) return;
    setActiveId(id);
    setTab("page");
    setIntent(action && !left ? { id, action, at: nonce } : null);
  }

  /** The page in view, or one with unsaved words. It stays there when somebody else moves it to the trash. */
  const [heldId, setHeldId] = useState(() =>
    readDraft(draftKey(snapshot, activeId)) ? activeId : undefined,
  );
  const [ownTrash, setOwnTrash] = useState<string>();
  const pages = snapshot.pages.filter(({ trashRootId }) => !trashRootId);
  const savedPage =
    pages.find(({ id }) => id === activeId) ??
    snapshot.pages.find(({ id, trashRootId }) => id === heldId && trashRootId && trashRootId !== ownTrash) ??
    pages[0];
  const savedId = savedPage?.id;
  if (savedId !== heldId) setHeldId(savedId);
  useEffect(() => {
    if (visit) useContentNavigation.getState().remember(visit.nonce, { pageId: savedId });
  }, [visit, savedId]);

  return {
    /** None when every page lies in the trash. */
    savedPage,
    tab,
    intent,
    setTab,
    setIntent,
    /** When the user moves a page to the trash themselves, what was in view goes with it. */
    leaveTo(trashRootId: string) {
      setOwnTrash(trashRootId);
      if (savedId && [savedId, ...pageAncestors(pages, savedId)].includes(trashRootId))
        keepText(storageKey(snapshot), null);
    },
    choosePage(id: string) {
      setOwnTrash(undefined);
      setActiveId(id);
      setTab("page");
      setIntent(null);
      // After the browser's death too, the user is back at the page that they were writing.
      keepText(storageKey(snapshot), id);
    },
  };
}

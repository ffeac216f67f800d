/*
 * Holds the current place in the content area, the way back from it and what is remembered of each
 * visit. The methods that open something build a place and pass it through visit, which numbers
 * it, to afterVisit, which works out the next state. The number, or nonce, ties a visit to its
 * memory, so the same page opened twice has two memories.
 */
import type { ZolReference } from "@shared/content/workspace-references";
import type { LibraryQuery } from "@shared/records/travel-library";
import { create } from "zustand";
import type {
  ContentNavigationTarget,
  ContentSection,
  ContentVisitMemory,
  DisplayedPage,
  PageAction,
  RecordLocation,
} from "./navigation-target";

const MAX_HISTORY = 30;

interface ContentPlace {
  target: ContentNavigationTarget | null;
  /**
   * Null again after every change of target, until display is called.
   */
  displayed: DisplayedPage | null;
  /** Where "back" leads, oldest first; all in the target's workspace. */
  history: ContentNavigationTarget[];
  /** By nonce. */
  visits: Record<number, ContentVisitMemory>;
}

interface ContentNavigation extends ContentPlace {
  open(
    workspaceId: string,
    workspaceName: string,
    pageId: string,
    action?: PageAction,
    blockId?: string,
  ): void;
  section(workspaceId: string, workspaceName: string, section: ContentSection, entityKey?: string): void;
  record(
    workspaceId: string,
    workspaceName: string,
    record: ZolReference,
    tab?: string,
    location?: RecordLocation,
  ): void;
  library(workspaceId: string, workspaceName: string, library: LibraryQuery): void;
  back(): void;
  /** To an earlier visit, as it was left if that is still known. */
  revisit(visit: ContentNavigationTarget): void;
  clear(): void;
  display(displayed: DisplayedPage | null): void;
  /** Does nothing for a visit that can no longer be returned to. */
  remember(nonce: number, patch: ContentVisitMemory): void;
}

const NOWHERE: ContentPlace = { target: null, displayed: null, history: [], visits: {} };

/** Where the user is in the content half of the window. */
export const useContentNavigation = create<ContentNavigation>()((set, get) => {
  // Kept outside the state, so clear does not start the numbers afresh.
  let lastNonce = 0;

  function visit(place: Omit<ContentNavigationTarget, "nonce">) {
    // Numbers strictly rise, even for two visits within a millisecond or after the clock is set
    // back: with 1000 given out and the clock at 1000, the next is 1001.
    lastNonce = Math.max(lastNonce + 1, Date.now());
    set(afterVisit(get(), { ...place, nonce: lastNonce }));
  }

  return {
    ...NOWHERE,

    open: (workspaceId, workspaceName, pageId, action, blockId) =>
      visit({ workspaceId, workspaceName, section: "pages", pageId, action, blockId }),
    section: (workspaceId, workspaceName, section, entityKey) =>
      visit({ workspaceId, workspaceName, section, entityKey }),
    record: (workspaceId, workspaceName, record, recordTab = "overview", location = undefined) =>
      visit({ workspaceId, workspaceName, section: "record", record, recordTab, location }),
    library: (workspaceId, workspaceName, library) =>
      visit({ workspaceId, workspaceName, section: "library", library }),

    // The target returns with its old nonce and thus finds its memory. With no history left it
    // becomes null.
    back: () =>
      set(({ history }) => ({
        target: history.at(-1) ?? null,
        history: history.slice(0, -1),
        displayed: null,
      })),
    revisit({ nonce, ...place }) {
      const { target, history, back } = get();
      if (target?.nonce === nonce) return;
      // Only the latest earlier visit is reached by going back. With history 1, 2 and target 3,
      // revisiting 2 steps back to it, while 1 is opened as a new visit without its memory, and 3
      // joins the history.
      if (history.at(-1)?.nonce === nonce) back();
      else visit(place);
    },
    clear: () => set(NOWHERE),
    display: (displayed) => set({ displayed }),

    remember(nonce, patch) {
      const { target, history, visits } = get();
      // A page may report after its visit has dropped out; storing that would leave an entry that
      // nothing leads to.
      if (![target, ...history].some((known) => known?.nonce === nonce)) return;
      // Merged field by field, so a patch with one field keeps the others.
      set({ visits: { ...visits, [nonce]: { ...visits[nonce], ...patch } } });
    },
  };
});

/** The page that the user looks at, or left last. They may have turned to another one since they came. */
export const shownPageId = ({
  target,
  displayed,
  visits,
}: Pick<ContentPlace, "target" | "displayed" | "visits">): string | undefined =>
  target?.section === "pages"
    ? (displayed?.pageId ?? visits[target.nonce]?.pageId ?? target.pageId)
    : undefined;

function afterVisit(from: ContentPlace, target: ContentNavigationTarget): ContentPlace {
  // Another workspace starts with no history or memories. A missing target differs as well, so
  // below this line there is one to put into the history.
  if (from.target?.workspaceId !== target.workspaceId) return { ...NOWHERE, target };
  // The newest are kept: a 31st entry pushes out the oldest, and its memory goes with it.
  const history = [...from.history, from.target].slice(-MAX_HISTORY);
  // Object keys are strings, hence the conversion before comparing.
  const kept = Object.entries(from.visits).filter(([nonce]) =>
    history.some((known) => known.nonce === Number(nonce)),
  );
  return { target, displayed: null, history, visits: Object.fromEntries(kept) };
}

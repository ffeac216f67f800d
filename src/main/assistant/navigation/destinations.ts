/*
 * Builds the list of places that a request can lead to and fits it to whoever reads it. The
 * application's views and the visible pages become candidates with an id, a label, aliases and a
 * target. For the judge the list is ranked and cut to size; for a user who has to choose, equal
 * labels are made different. Nothing is kept between calls, and renaming makes new candidates
 * instead of changing those passed in.
 */
import {
  NAVIGATION_VIEWS,
  type NavigationCandidate,
  normalizeNavigationText,
} from "@shared/assistant/copilot-navigation";
import { travelRole } from "@shared/content/travel-templates";
import type { ContentPage } from "@shared/content/types";
import { i18n, type TextKey, t } from "@shared/i18n/translate";
import { dateFormat } from "@shared/util/date-format";

/**
 * The type demands an entry for each of NAVIGATION_VIEWS, so a new view without names fails to
 * compile. Labels are translated, while the aliases stay English in every language.
 */
const VIEW_NAMES: Record<(typeof NAVIGATION_VIEWS)[number], { label: TextKey; aliases: string[] }> = {
  home: { label: "calm.home", aliases: ["home"] },
  project: { label: "calm.project", aliases: ["project", "workspace"] },
  "mission-control": {
    label: "workspaceHub.agentRuns",
    aliases: ["agent runs", "mission control", "tasks"],
  },
  notes: { label: "calm.library", aliases: ["library", "notes"] },
  settings: { label: "calm.settings", aliases: ["settings", "preferences"] },
  sessions: { label: "calm.allConversations", aliases: ["conversations", "sessions"] },
  skills: { label: "calm.skills", aliases: ["skills"] },
  diagnostics: { label: "calm.diagnostics", aliases: ["diagnostics", "system status"] },
};

const MAX_TITLE = 180;
const MAX_ANCESTORS = 3;
const MAX_ANCESTOR_TITLE = 80;

/** What the judgment service may be sent. */
const MAX_JUDGED = 80;
const MAX_JUDGED_BYTES = 16_000;

/** So that views come before every page. */
const VIEW_SCORE = 1_000;

export const applicationDestinations = (): NavigationCandidate[] =>
  NAVIGATION_VIEWS.map((view) => ({
    id: `view-${view}`,
    label: t(VIEW_NAMES[view].label),
    aliases: VIEW_NAMES[view].aliases,
    target: { kind: "view", view },
  }));

/** Only titles and roles: nothing else of a page is ever part of a destination. */
export function pageDestinations(
  workspaceId: string,
  pages: readonly Pick<
    ContentPage,
    "id" | "parentId" | "title" | "revision" | "trashRootId" | "fileState" | "source"
  >[],
): NavigationCandidate[] {
  // Pages in the trash or not ready are taken out before the ancestors are looked up, so their
  // titles do not appear in the path of a child either.
  const visible = new Map(
    pages
      .filter(({ trashRootId, fileState }) => !trashRootId && fileState === "ready")
      .map((page) => [page.id, page]),
  );

  function ancestorTitles(id: string): string[] {
    // Stops the walk when parents form a circle: if A lies under B and B under A, the path of A
    // holds just B.
    const met = new Set([id]);
    const titles: string[] = [];
    let parent = visible.get(visible.get(id)?.parentId ?? "");
    // Climbs from the nearest parent, so the top is what gets lost: a page E under A / B / C / D
    // is labelled B / C / D / E. A parent that is not visible also ends the walk.
    while (parent && titles.length < MAX_ANCESTORS && !met.has(parent.id)) {
      met.add(parent.id);
      titles.unshift(parent.title.slice(0, MAX_ANCESTOR_TITLE));
      parent = visible.get(parent.parentId ?? "");
    }
    return titles;
  }

  return [...visible.values()].map((page) => {
    const title = page.title.slice(0, MAX_TITLE);
    const role = travelRole(page);
    return {
      id: `page-${page.id}`,
      label: [...ancestorTitles(page.id), title].join(" / "),
      aliases: role ? [title, role.replaceAll("-", " ")] : [title],
      target: { kind: "page", workspaceId, pageId: page.id, revision: page.revision },
    };
  });
}

/** Choices under equal names, with when each page was last changed; and numbered, if even that is equal. */
export function toldApart(
  choices: readonly NavigationCandidate[],
  pages: readonly Pick<ContentPage, "id" | "updatedAt">[],
): NavigationCandidate[] {
  const format = dateFormat(i18n.language, { dateStyle: "medium", timeStyle: "short" });
  // Only pages get a date here; views and pages that are not in the list keep their label and are
  // left to the numbering.
  const dated = renameEqual(choices, ({ label, target }) => {
    const page = target.kind === "page" && pages.find(({ id }) => id === target.pageId);
    return page ? t("sefa.navigation.changed", { name: label, time: format.format(page.updatedAt) }) : label;
  });
  // Two pages named Rome that changed in the same minute are still equal after the first pass and
  // end in (1) and (2). A third Rome with another time needs no number.
  return renameEqual(dated, ({ label }, number) => `${label} (${number})`);
}

/** `rename` gets the number of a choice among those of its name. */
const renameEqual = (
  choices: readonly NavigationCandidate[],
  rename: (choice: NavigationCandidate, number: number) => string,
): NavigationCandidate[] =>
  choices.map((choice) => {
    // Compares the labels as they came in, not those already renamed, so every member of an equal
    // group is renamed, the first included.
    const equal = choices.filter(({ label }) => label === choice.label);
    return equal.length === 1 ? choice : { ...choice, label: rename(choice, equal.indexOf(choice) + 1) };
  });

/** The views, then the pages that share most words with the text, as far as they fit. */
export function judgmentCandidates(
  text: string,
  candidates: readonly NavigationCandidate[],
): NavigationCandidate[] {
  // Words of one or two characters are dropped, since they would turn up inside too many names:
  // "go to rome" leaves only "rome".
  const terms = normalizeNavigationText(text)
    .split(/[^\p{L}\p{N}]+/u)
    .filter((term) => term.length > 2);

  function score({ target, label, aliases }: NavigationCandidate): number {
    if (target.kind === "view") return VIEW_SCORE;
    const names = normalizeNavigationText([label, ...aliases].join(" "));
    // Each term counts once however often it occurs, and it may sit inside a longer word, as "art"
    // does in "party".
    return terms.filter((term) => names.includes(term)).length;
  }

  // The sort is stable, so views keep their order among themselves and so do pages of equal score.
  // Pages that share no word score 0 and still fill the places left.
  const ranked = candidates
    .map((candidate) => ({ candidate, score: score(candidate) }))
    .sort((one, other) => other.score - one.score)
    .slice(0, MAX_JUDGED)
    .map(({ candidate }) => candidate);
  let bytes = 0;
  // Adds up sizes in order of rank and finds the first candidate that passes the limit. If the sum
  // goes from 15,900 to 16,050 bytes, that candidate and all after it are dropped, even a smaller
  // one that would fit. A result of -1 means that everything fits.
  const excess = ranked.findIndex(({ id, label, aliases }) => {
    bytes += Buffer.byteLength(JSON.stringify({ id, label, aliases }));
    return bytes > MAX_JUDGED_BYTES;
  });
  return excess < 0 ? ranked : ranked.slice(0, excess);
}

import type { ChangeGroup } from "@shared/changes/change-proposals";
import { readablePageTitle } from "@shared/content/readable-title";
import type { ContentPage } from "@shared/content/types";
import { isString } from "@shared/util/guards";

/** The pages of a group as it leaves them. Before they are worked out, only their changes tell. */
const changedPages = ({ pages, changes }: ChangeGroup): [string, string][] =>
  pages
    ? pages.effects.map(({ after }) => [after.id, readablePageTitle(after)])
    : changes.flatMap((change) =>
        change.kind === "page" && change.title ? [[change.pageId ?? change.id, change.title]] : [],
      );

/** Names the pages that a changed one stands below or before, also those that the same proposal makes. */
export function withPageNames(groups: ChangeGroup[], pages: readonly ContentPage[]): ChangeGroup[] {
  const stored = pages.map((page): [string, string] => [page.id, readablePageTitle(page)]);
  const names = new Map([...stored, ...groups.flatMap(changedPages)]);
  return groups.map((group) => ({
    ...group,
    diffs: group.diffs.map((diff) => {
      if (diff.kind !== "page") return diff;
      const places = [diff.before, diff.after].flatMap((page) => [page?.parentId, page?.nextPageId]);
      const pageNames = Object.fromEntries(places.filter(isString).map((id) => [id, names.get(id) ?? id]));
      return { ...diff, pageNames };
    }),
  }));
}

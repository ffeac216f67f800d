import type { Choice } from "@renderer/kit/choice";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import type { Translate } from "@shared/i18n/translate";

type Owners = Pick<ContentSnapshot, "pages" | "bookings">;

/** The titles from the top page down. A circular chain ends at the first page that comes again. */
function ownerLabel(pages: ContentPage[], page: ContentPage): string {
  const path = new Set<ContentPage>();
  for (let next: ContentPage | undefined = page; next && !path.has(next); ) {
    path.add(next);
    const { parentId }: ContentPage = next;
    next = pages.find(({ id }) => id === parentId);
  }
  return Array.from(path, ({ title }) => title)
    .reverse()
    .join(" / ");
}

/** Whether a file can belong to it: a page outside the trash, or a booking. None is the workspace itself. */
export const isOwner = ({ pages, bookings }: Owners, id: string): boolean =>
  id === "" ||
  pages.some((page) => page.id === id && !page.trashRootId) ||
  bookings.some((booking) => booking.id === id);

/** Where a file can be filed. The chosen owner is among them even when it is no longer one, or not known yet. */
export function ownerChoices(owners: Owners | undefined, chosen: string, t: Translate): Choice<string>[] {
  const workspace = { value: "", label: t("travelPages.workspaceFiles") };
  if (!owners) {
    return chosen ? [workspace, { value: chosen, label: t("workspaceContent.loading") }] : [workspace];
  }
  const { pages, bookings } = owners;
  return [
    workspace,
    ...(isOwner(owners, chosen)
      ? []
      : [{ value: chosen, label: t("travelPages.ownerUnavailable"), disabled: true }]),
    ...pages
      .filter(({ trashRootId }) => !trashRootId)
      .map((page) => ({ value: page.id, label: ownerLabel(pages, page) })),
    ...bookings.map(({ id, name }) => ({ value: id, label: name })),
  ];
}

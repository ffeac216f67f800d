import { migrationArchive } from "@main/content/store/migration-archive";
import { readState } from "@main/content/store/state";
import type { StoreContext } from "@main/content/store/store-context";
import type { ContentItem, ContentPage } from "@shared/content/types";
import type { MigrationInventory, MigrationRow } from "@shared/hosted/migration-inventory";

/** Stores of test runs, which must not reach anybody's hosted workspace. */
const TEST_FOLDER = /(^|[/\\])(\.cache|acceptance[^/\\]*|fixtures?)([/\\]|$)/i;

const hasLocalData = ({ blocks }: ContentPage) => blocks.includes("bookings") || blocks.includes("status");

/** What a local store holds, and what of it can move to a hosted workspace; what lies in the trash can too. */
export function migrationInventory(store: StoreContext): MigrationInventory {
  const { contentWorkspaceId, revision, pages, items, bookings } = readState(store);
  const isTestStore = TEST_FOLDER.test(store.root);
  const pageRow = (page: ContentPage): MigrationRow => ({
    id: page.id,
    name: page.title,
    kind: page.isTemplate ? "template" : "page",
    revision: page.revision,
    excluded: isTestStore || hasLocalData(page),
  });
  const fileRow = (item: ContentItem): MigrationRow => ({
    id: item.id,
    name: item.name,
    kind: "file",
    revision: item.revision,
    excluded: isTestStore || item.type === "confirmation",
  });
  return {
    sourceAuthority: contentWorkspaceId ?? "",
    sourceRevision: revision,
    rows: [...pages.map(pageRow), ...items.map(fileRow)],
    recordCount: bookings.length,
    archived: migrationArchive(store) !== null,
  };
}

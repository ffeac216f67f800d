import type { CatalogPackage } from "./types";

/** The packages whose name, description and author together hold every word of the query. */
export function filterCatalog(packages: CatalogPackage[], query?: string): CatalogPackage[] {
  if (!query?.trim()) return packages;
  const words = query.trim().toLowerCase().split(/\s+/);
  return packages.filter(({ name, description, author }) => {
    const haystack = `${name} ${description} ${author}`.toLowerCase();
    return words.every((word) => haystack.includes(word));
  });
}

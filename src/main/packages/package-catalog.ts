/*
 * Crawls the public catalogue's HTML pages and keeps the merged result in memory for five minutes.
 * A query is answered from the cache while that is fresh, otherwise from a crawl already under
 * way, and only then from a new one. The cache and the promise of the running crawl are module
 * state, so callers in this process share them. The query filters the full list afterwards and
 * never narrows what is fetched.
 */
import { outsideAddress } from "@main/util/outside-addresses";
import { filterCatalog } from "@shared/packages/package-filter";
import type { CatalogPackage } from "@shared/packages/types";
import { parseCatalogHtml } from "./catalog-cards";

const PAGE_SIZE = 50;
const MAX_PAGES = 40;
const PAGES_PER_BATCH = 8;
const PAGE_TIMEOUT_MS = 15_000;
const CACHE_TTL_MS = 300_000;

let cache: { packages: CatalogPackage[]; crawledAt: number } | undefined;
let crawlInFlight: Promise<CatalogPackage[]> | undefined;

/** A page that is refused is empty; a network failure rejects. */
async function fetchCatalogPage(page: number): Promise<CatalogPackage[]> {
  const base = outsideAddress("packageCatalog");
  const response = await fetch(`${base}?page=${page}`, { signal: AbortSignal.timeout(PAGE_TIMEOUT_MS) });
  if (response.ok) return parseCatalogHtml(await response.text());
  await response.body?.cancel();
  return [];
}

async function crawlAllPages(): Promise<CatalogPackage[]> {
  const byName = new Map<string, CatalogPackage>();
  // The batches start at pages 1, 9, 17, 25 and 33; the last one covers 33 to 40.
  for (let first = 1; first <= MAX_PAGES; first += PAGES_PER_BATCH) {
    const length = Math.min(PAGES_PER_BATCH, MAX_PAGES - first + 1);
    const pages = await Promise.all(Array.from({ length }, (_, index) => fetchCatalogPage(first + index)));
    // Pages merge in page order whatever order they arrive in, so a name listed twice keeps its
    // earliest card.
    for (const card of pages.flat()) if (!byName.has(card.name)) byName.set(card.name, card);
    // Fewer than 50 cards mark the last page. A refused page has none and so ends the crawl too,
    // once its batch is merged.
    if (pages.some((cards) => cards.length < PAGE_SIZE)) break;
  }
  return [...byName.values()];
}

async function refreshCache(): Promise<CatalogPackage[]> {
  try {
    // Assigned only after the whole crawl succeeds, so a failure leaves the previous entry and its
    // age as they were.
    cache = { packages: await crawlAllPages(), crawledAt: Date.now() };
    return cache.packages;
  } finally {
    // Cleared on failure as well, or later calls would keep getting the same rejected promise.
    crawlInFlight = undefined;
  }
}

/** Callers during a crawl share it, and its failure. */
export async function fetchAllCatalogPackages(): Promise<CatalogPackage[]> {
  if (cache && Date.now() - cache.crawledAt < CACHE_TTL_MS) return cache.packages;
  crawlInFlight ??= refreshCache();
  return crawlInFlight;
}

/** Empty on any failure. */
export async function fetchPackageCatalog(query?: string): Promise<CatalogPackage[]> {
  return filterCatalog(await fetchAllCatalogPackages().catch(() => []), query);
}

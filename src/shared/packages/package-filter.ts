import { foundIn } from "@shared/util/token-search";
import type { CatalogPackage } from "./types";

/** The packages whose name, description and author together hold every word of the query. */
export const filterCatalog = (packages: CatalogPackage[], query = ""): CatalogPackage[] =>
  foundIn(packages, query, ({ name, description, author }) => [name, description, author]);

import { outsideAddress } from "@main/util/outside-addresses";
import type { CatalogPackage } from "@shared/packages/types";

const CODE_HOST_PREFIX = "https://github.com/";

const CARD = /<article\b[^>]*\sdata-package-card="true"[^>]*>.*?<\/article>/gs;

const allMatches = (text: string, pattern: RegExp) =>
  Array.from(text.matchAll(pattern), ([, value = ""]) => value);

const attribute = (card: string, name: string) => new RegExp(`\\s${name}="([^"]+)"`).exec(card)?.[1];

const integerAttribute = (card: string, name: string) => Number.parseInt(attribute(card, name) ?? "", 10);

function isoDate(milliseconds: number): string {
  const date = new Date(milliseconds);
  return Number.isNaN(date.getTime()) ? "" : date.toISOString();
}

function parseCard(card: string): CatalogPackage[] {
  const name = attribute(card, "data-package-name");
  if (!name) return [];
  const meta = /<div class="packages-meta">(.*?)<\/div>/s.exec(card)?.[1] ?? "";
  const [author = "", downloadsDisplay = ""] = allMatches(meta, /<span>([^<]*)<\/span>/g);
  const links = allMatches(card, /\shref="([^"]*)"/g);
  return [
    {
      name,
      description: /<p class="packages-desc">([^<]+)<\/p>/.exec(card)?.[1]?.trim() ?? "",
      author,
      type: attribute(card, "data-type") ?? "package",
      downloads: integerAttribute(card, "data-package-downloads") || 0,
      downloadsDisplay,
      updatedAt: isoDate(integerAttribute(card, "data-package-date")),
      npmUrl: links.find((link) => link.startsWith(`${outsideAddress("packagePages")}/`)) ?? null,
      repoUrl: links.find((link) => link.startsWith(CODE_HOST_PREFIX) && !link.includes("/issues/")) ?? null,
      installCommand: `npm:${name}`,
    },
  ];
}

/** The cards of one catalogue page, in document order. */
export function parseCatalogHtml(html: string): CatalogPackage[] {
  return (html.match(CARD) ?? []).flatMap(parseCard);
}

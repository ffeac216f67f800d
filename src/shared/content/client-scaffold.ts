/*
 * Tells whether a client's page made from a template still holds only what a template writes. The
 * page's source is tested first; then each block of its document must match a known heading or
 * prompt, or be an empty paragraph. One block that fits none of these makes the page count as
 * written on.
 */
import type { Translate } from "@shared/i18n/translate";
import type { InlineItem } from "./page-document";
import { profileSections, travelRole, travelTemplatePrompts } from "./travel-templates";
import type { ContentPage } from "./types";

const BLUEPRINT_CLIENT = /^blueprint\/[^/]+\/[^/]+\/client$/;

/** What blueprints write, whatever the interface language. */
const BLUEPRINT_HEADINGS = ["Brief", "Working notes"];
const BLUEPRINT_PROMPT = "Add the context your team needs.";

/** Whether nobody has written anything yet on a client's page that came from a template. */
export function isUntouchedClientNotesScaffold(
  page: Pick<ContentPage, "source" | "document">,
  t: Translate,
): boolean {
  const { source, document } = page;
  const isClientTemplate =
    source?.kind === "template" && (travelRole(page) === "client" || BLUEPRINT_CLIENT.test(source.id));
  // A page without blocks isn't a scaffold, though `every` would accept an empty list.
  if (!isClientTemplate || !document?.length) return false;
  const headings = [...profileSections("client", t).map(([heading]) => heading), ...BLUEPRINT_HEADINGS];
  // The empty text lets a quote whose prompt was deleted still count as untouched.
  const prompts = [...travelTemplatePrompts("client", t), BLUEPRINT_PROMPT, ""];

  return document.every((block) => {
    if (block.children.length > 0) return false;
    if (block.type === "paragraph") return block.content.length === 0;
    if (block.type === "heading") return headings.includes(plainText(block));
    return block.type === "quote" && prompts.includes(plainText(block));
  });
}

const plainText = ({ content }: { content: InlineItem[] }) =>
  content
    .map((item) => (item.type === "text" ? item.text : ""))
    .join("")
    .trim();

/*
 * Turns one use of a travel template into finished page objects, without storing them.
 * buildTravelPages picks the roles that the template needs and derives the ids of further pages
 * from the first one's; travelPage fills in the common fields, and starterText writes the same
 * headings and prompts twice, as blocks and as Markdown. Time, ids and translations come from the
 * arguments, so a clock or a random id read in here would break the equality of repeated builds.
 */
import type { Translate } from "@shared/i18n/translate";
import type { CommandOf } from "./content-command";
import type { PageBlock } from "./page-document";
import { travelPageLayout } from "./page-layout";
import {
  isProfileRole,
  profileSections,
  TRAVEL_SECTIONS,
  TRAVEL_SOURCE_PREFIX,
  type TravelRole,
  travelLabel,
  travelSections,
} from "./travel-templates";
import type { ContentPage } from "./types";

/**
 * Goes into the source of each page built, so raising it makes a rebuilt page differ from one
 * stored under the old number.
 */
const TEMPLATE_REVISION = 3;

type Template = Omit<CommandOf<"apply-travel-template">, "type" | "clientId">;

/**
 * The pages of one use of a template, the template's own page first. Equal arguments give equal pages to the byte:
 * a stored page counts as untouched while it equals what this builds.
 */
export function buildTravelPages(
  { id, parentId, template, title, fullTrip }: Template,
  contentWorkspaceId: string,
  now: number,
  t: Translate,
  client?: ContentPage | null,
): [ContentPage, ...ContentPage[]] {
  const page = (role: TravelRole, pageId: string, pageParentId: string | null, pageTitle: string) =>
    travelPage({ id: pageId, parentId: pageParentId, title: pageTitle, role }, now, t);
  // Ids derive from the template's page, not from the parent: with id "w1", the page
  // "w1-destinations" lies under "w1-knowledge", which the call before it has to create.
  const under = (pageParentId: string, roles: readonly TravelRole[]) =>
    roles.map((role) => page(role, `${id}-${role}`, pageParentId, travelLabel(role, t)));

  const root = page(template, id, parentId, title.trim());
  if (template === "workspace")
    return [
      root,
      ...under(id, ["trips", "clients", "people", "knowledge", "playbooks"]),
      ...under(`${id}-knowledge`, ["destinations", "suppliers"]),
    ];
  if (template !== "trip") return [root];
  if (client) root.document?.unshift(clientCard(id, contentWorkspaceId, client));
  return [root, ...under(id, fullTrip ? ["brief", ...TRAVEL_SECTIONS] : ["brief"])];
}

function travelPage(
  { id, parentId, title, role }: Pick<ContentPage, "id" | "parentId" | "title"> & { role: TravelRole },
  now: number,
  t: Translate,
): ContentPage {
  // Revision 1 without a trash root is what takenUp reads as untouched, and travelRole gets the
  // role back from the source id.
  return {
    id,
    layout: travelPageLayout(role),
    parentId,
    title,
    ...starterText(id, role, t),
    format: "page-json",
    tags: ["travel"],
    isPrompt: false,
    isTemplate: false,
    source: { kind: "template", id: `${TRAVEL_SOURCE_PREFIX}${role}`, revision: TEMPLATE_REVISION },
    createdAt: now,
    updatedAt: now,
    revision: 1,
    trashRootId: null,
    fileState: "ready",
    blocks: ["brief", "page-files"],
  };
}

const textOf = (text: string) => [{ type: "text" as const, text, styles: {} }];

function starterText(id: string, role: TravelRole, t: Translate): Pick<ContentPage, "document" | "body"> {
  const isProfile = isProfileRole(role);
  const sections = isProfile ? profileSections(role, t) : travelSections(role, t);
  // For a client page "c1" the first section gives the blocks "c1-h0", "c1-p0" and "c1-writing0";
  // the index keeps them distinct within the page and equal on each build.
  const document = sections.flatMap(([heading, prompt], index): PageBlock[] => [
    { id: `${id}-h${index}`, type: "heading", props: { level: 2 }, content: textOf(heading), children: [] },
    {
      id: `${id}-p${index}`,
      type: isProfile ? "quote" : "paragraph",
      props: {},
      content: textOf(prompt),
      children: [],
    },
    ...(isProfile ? [emptyParagraph(`${id}-writing${index}`)] : []),
  ]);
  const body = sections
    .map(([heading, prompt]) => `## ${heading}\n\n${isProfile ? "> " : ""}${prompt}`)
    .join("\n\n");
  return { document, body };
}

const emptyParagraph = (id: string): PageBlock => ({
  id,
  type: "paragraph",
  props: {},
  content: [],
  children: [],
});

/** Opens the trip's page with a link to the client's. */
function clientCard(tripId: string, workspaceId: string, client: ContentPage): PageBlock {
  // Revision 0 follows the client's current revision, and a reference to a page is valid only with
  // an empty blockId.
  const props = {
    authority: "workspace-content",
    workspaceId,
    itemId: client.id,
    targetKind: "page",
    blockId: "",
    revision: 0,
    label: client.title,
    view: "card",
  } as const;
  return {
    id: `${tripId}-client`,
    type: "paragraph",
    props: {},
    content: [{ type: "reference", props }],
    children: [],
  };
}

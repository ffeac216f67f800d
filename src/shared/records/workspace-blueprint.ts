import type { PageLayout } from "@shared/content/page-layout";
import { validPageLayout } from "@shared/content/page-layout";
import { type TravelSectionTemplate, validTravelSection } from "@shared/content/travel-section";
import { isObject } from "@shared/util/guards";
import { accepts, boundedList, boundedText, digest, mapOf } from "@shared/util/shapes";
import * as z from "zod/mini";
import {
  type PagePresentation,
  validClientPagePresentation,
  validPersonPagePresentation,
  validTripPagePresentation,
} from "./page-presentations";
import { type CreationFlow, validCreationFlow } from "./zol-create-flow";

/** To what the time that was worked may be rounded up. */
export const ROUNDING_MINUTES = [1, 5, 6, 10, 15, 30, 60];

export const blueprintText = boundedText(1_000);
const texts = (max = 50) => boundedList(blueprintText, max);

const view = z.object({
  queryId: blueprintText,
  columns: texts(12),
  layout: z.enum(["cards", "table"]),
  sort: z.optional(z.object({ field: blueprintText, direction: z.enum(["asc", "desc"]) })),
});

/** What a record page and the pages under it have in common. */
const pageParts = {
  label: blueprintText,
  layout: z.optional(z.custom<PageLayout>(validPageLayout)),
  sections: boundedList(z.object({ heading: blueprintText, prompt: blueprintText }), 12),
  views: boundedList(view, 12),
};

const childPage = z.object({
  ...pageParts,
  key: blueprintText,
  parentKey: z.optional(blueprintText),
  presentation: z.optional(z.custom<TravelSectionTemplate>((value) => validTravelSection(value))),
});

const pageTemplate = z.object({
  ...pageParts,
  /** Whether creating a record of this entity also sets up its pages. */
  autoCreate: z.boolean(),
  collection: z.optional(
    z.object({
      key: z.string().check(z.regex(/^(?!(constructor|prototype)$)[a-z][a-z0-9_.-]{0,99}$/)),
      label: boundedText(180).check(z.regex(/\S/)),
    }),
  ),
  presentation: z.optional(z.custom<PagePresentation>()),
  children: boundedList(childPage, 16).check(z.refine(validChildTree)),
});

export type PageTemplate = z.infer<typeof pageTemplate>;

const definition = z.object({
  format: z.literal("workspace-blueprint/1"),
  key: blueprintText,
  version: blueprintText,
  label: blueprintText,
  requires: boundedList(z.object({ key: blueprintText, version: z.nullable(blueprintText), digest }), 50),
  /** The navigation names the entities shown as collections. */
  experience: z.object({ kind: z.enum(["generic", "travel"]), navigation: texts(12) }),
  // The maps below have an entity's key, or a flow's id, for each member.
  profiles: mapOf(
    z.object({ summaryField: z.optional(blueprintText), metaFields: texts(8), detailFields: texts(8) }),
  ),
  pageTemplates: mapOf(pageTemplate),
  creationFlows: z.optional(mapOf(z.custom<CreationFlow>(validCreationFlow))),
  operationalDefaults: z.optional(
    z.object({
      time: z.object({
        activity: z.enum(["planning", "research", "booking", "onboarding", "admin", "other"]),
        roundingMinutes: z
          .union([z.number(), z.string()])
          .check(z.refine((minutes) => ROUNDING_MINUTES.includes(Number(minutes)))),
      }),
      fees: z.object({ basis: z.enum(["fixed", "hourly"]) }),
    }),
  ),
  /** The section headings that a new brief starts with. */
  briefDefaults: mapOf(texts(8)),
  capabilities: texts(),
});

/** How a company shapes its workspaces. It holds no records and no code. */
export type WorkspaceBlueprint = z.infer<typeof definition>;

/** No two children share a key, and every one hangs, over its parents, on the record page. */
export function validChildTree(children: unknown[]): boolean {
  if (!children.every(isObject)) return false;
  const parents = new Map(children.map(({ key, parentKey }) => [key, parentKey]));
  const reachesTop = (key: unknown) => {
    const seen = new Set<unknown>();
    for (let at = key; at !== undefined; at = parents.get(at)) {
      if (seen.has(at) || !parents.has(at)) return false;
      seen.add(at);
    }
    return true;
  };
  return parents.size === children.length && children.every(({ key }) => reachesTop(key));
}

const PRESENTATION_CHECKS = new Map<string, (value: unknown) => boolean>([
  ["trip", validTripPagePresentation],
  ["client", validClientPagePresentation],
  ["traveler", validPersonPagePresentation],
]);

export function validBlueprint(value: unknown): value is WorkspaceBlueprint {
  const { data } = definition.safeParse(value);
  if (!data) return false;
  return Object.entries(data.pageTemplates).every(
    ([entity, { presentation, children }]) =>
      (presentation === undefined ||
        (data.experience.kind === "travel" && PRESENTATION_CHECKS.get(entity)?.(presentation))) &&
      (entity === "trip" || children.every((child) => child.presentation === undefined)),
  );
}

const identity = {
  key: blueprintText,
  version: blueprintText,
  label: blueprintText,
  digest: blueprintText,
  revision: blueprintText,
};

export const workspaceBlueprint = z.custom<WorkspaceBlueprint>(validBlueprint);
export const blueprintFault = z.object({ path: blueprintText, code: blueprintText });

const projection = z.discriminatedUnion("status", [
  z.object({ ...identity, status: z.literal("ready"), effective: workspaceBlueprint }),
  z.object({ ...identity, status: z.literal("incompatible"), errors: z.array(blueprintFault) }),
]);

/** The blueprint that a record model runs on, with the workspace's own changes applied. */
export type BlueprintProjection = z.infer<typeof projection>;

export const validBlueprintProjection = accepts(projection);

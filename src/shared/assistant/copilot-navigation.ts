// Where Sefa may take the user: a closed set of places, and the plain commands that name one of them.
import { accepts, wholeFrom } from "@shared/util/shapes";
import { searchedText } from "@shared/util/token-search";
import * as z from "zod/mini";

export const NAVIGATION_VIEWS = [
  "home",
  "project",
  "mission-control",
  "notes",
  "settings",
  "sessions",
  "skills",
  "diagnostics",
] as const;

const MAX_TEXT = 8_000;

export const NAVIGATION_OUTCOMES = ["opened", "cancelled", "failed"] as const;

export type NavigationOutcome = (typeof NAVIGATION_OUTCOMES)[number];

const navigationId = z.string().check(z.regex(/^[A-Za-z0-9_-]{1,120}$/));

const navigationTarget = z.union([
  z.object({ kind: z.literal("view"), view: z.enum(NAVIGATION_VIEWS) }),
  z.object({
    kind: z.literal("page"),
    workspaceId: navigationId,
    pageId: navigationId,
    /** The one that the destination was built from. */
    revision: wholeFrom(1),
  }),
]);

export type NavigationTarget = z.infer<typeof navigationTarget>;

const navigationRequest = z.object({
  requestId: navigationId,
  text: z.string().check(z.maxLength(MAX_TEXT), z.regex(/\S/)),
  /** Whose pages may be offered. */
  workspaceId: z.nullable(navigationId),
  /** Without it no page is offered. */
  sharing: z.boolean(),
  /** Where the user was before the last assistant navigation. */
  back: z.nullable(navigationTarget),
  current: z.nullable(navigationTarget),
});

export type NavigationRequest = z.infer<typeof navigationRequest>;

export const validNavigationId = accepts(navigationId);
export const validNavigationRequest = accepts(navigationRequest);

export interface NavigationCandidate {
  id: string;
  /** What the user and the model see. */
  label: string;
  /** Further names that a plain command may use. */
  aliases: string[];
  target: NavigationTarget;
}

/** A destination with the one-use permit to go there. */
export interface NavigationChoice {
  candidate: NavigationCandidate;
  token: string;
}

/** What the judgment service said about a request. It is shown and decides nothing. */
export interface NavigationAssessment {
  requestId: string;
  mode: "observe";
  status: "pending" | "unconfigured" | "evaluated" | "authentication" | "budget" | "unavailable";
  model?: string;
  latencyMs?: number;
  inputTokens?: number;
  /** How likely the text tries to replace the application's instructions, from 0 to 1. */
  instructionOverride?: number;
  /** How likely it asks to give private data away. */
  dataExfiltration?: number;
}

export type NavigationVerdict =
  | ({ kind: "ready" } & NavigationChoice)
  | { kind: "clarify"; candidates: NavigationChoice[] }
  /** "chat": the text asks for no navigation. */
  | { kind: "chat" | "unavailable" | "cancelled" };

export type NavigationDecision = { requestId: string; assessment: NavigationAssessment } & NavigationVerdict;

export interface NavigationStatus {
  /** A judgment key is there. */
  typesafe: boolean;
  speech: "selfhost" | "openai" | "unconfigured";
}

/** Two revisions of a page have the same key. */
export const navigationTargetKey = (target: NavigationTarget): string =>
  target.kind === "view" ? `view:${target.view}` : `page:${target.workspaceId}:${target.pageId}`;

export const normalizeNavigationText = (text: string): string =>
  text
    .toLocaleLowerCase("en")
    .trim()
    // Only from the start of a run, or a long one would be searched once for each of its marks.
    .replace(/(?<![.!?])[.!?]+$/, "")
    .replace(/\s+/g, " ");

/** To where the user was before Sefa last took them somewhere. */
export const isGoingBack = (text: string): boolean => /^(?:go )?back$/.test(normalizeNavigationText(text));

const COMMAND = /^(?:please )?(?:open|show(?: me)?|go to|take me to|navigate to) (.+?)(?: please)?$/;

/** The candidates that a plain command names. Whatever mentions, quotes, negates or joins commands names none. */
export function exactNavigation(
  text: string,
  candidates: readonly NavigationCandidate[],
): NavigationCandidate[] {
  const name = COMMAND.exec(normalizeNavigationText(text))?.[1]?.replace(/^(?:the|my) /, "");
  if (name === undefined) return [];
  const isNamed = (known: string) => searchedText(normalizeNavigationText(known)) === searchedText(name);
  return candidates.filter(({ label, aliases }) => [label, ...aliases].some(isNamed));
}

/*
 * Turns a user's request into a destination in three steps. First resolve gathers the candidates,
 * looks for an exact match and otherwise waits for the judge; its decision carries one permit,
 * several to choose from, or none. Then commit checks the permit behind a token against the
 * candidates as they are now, and finish reports a committed one to the receipt. The steps share
 * the map of permits, which a new request or another judge empties, so a token from before finds
 * nothing.
 */
import { randomUUID } from "node:crypto";
import { setTimeout } from "node:timers/promises";
import { isDeepStrictEqual } from "node:util";
import { JudgmentError } from "@main/judgment/judgment-client";
import {
  exactNavigation,
  isGoingBack,
  type NavigationAssessment,
  type NavigationCandidate,
  type NavigationChoice,
  type NavigationDecision,
  type NavigationOutcome,
  type NavigationRequest,
  type NavigationVerdict,
  navigationTargetKey,
} from "@shared/assistant/copilot-navigation";
import type { ContentPage } from "@shared/content/types";
import { applicationDestinations, judgmentCandidates, pageDestinations, toldApart } from "./destinations";
import { NavigationBudgetError, type NavigationJudge, type NavigationJudgment } from "./navigation-judge";
import { weighJudgment } from "./weigh-judgment";

/**
 * A permit given at second 0 is refused from second 30 on, since isOpen wants the expiry to lie
 * after the present time.
 */
const PERMIT_MS = 30_000;
const MAX_CHOICES = 5;

/** How long a request waits for the pages: the service that keeps them may be away. */
const PAGES_WAIT_MS = 1_500;

interface NavigationScope {
  /** Names the store that the pages were read from. */
  identity: string;
  pages: ContentPage[];
}

interface NavigationCatalog {
  candidates: NavigationCandidate[];
  /** The store's identity; null when no pages are offered. */
  scope: string | null;
  pages: ContentPage[];
  /** The user shares pages that can't be read now. */
  lacksPages?: boolean;
}

/**
 * The caller gets only the token and the candidate; commit works from the request and scope that
 * are stored here.
 */
interface NavigationPermit {
  request: NavigationRequest;
  candidate: NavigationCandidate;
  scope: string | null;
  expires: number;
  committed: boolean;
}

/**
 * Decides where one page may take its user. A request yields permits, each good for one destination and one use; they
 * live until the next request, so the active request stays after its decision.
 */
export class CopilotNavigation {
  private active: { id: string; controller: AbortController } | null = null;
  private readonly permits = new Map<string, NavigationPermit>();

  constructor(
    private readonly readScope: (workspaceId: string) => Promise<NavigationScope>,
    private judge: NavigationJudge | null,
    private readonly observe: (assessment: NavigationAssessment) => void,
    private readonly receipt: (
      text: string,
      label: string,
      outcome: NavigationOutcome,
    ) => void | Promise<void>,
    private readonly now: () => number = Date.now,
  ) {}

  setJudge(judge: NavigationJudge | null): void {
    // The judge is set again at each lookup of a client, so without this check every call would
    // cancel the request in progress.
    if (judge === this.judge) return;
    this.cancel();
    this.judge = judge;
  }

  /** Without an id, whatever is active. */
  cancel(id?: string): void {
    // A late cancel for an older request must not hit the one that has replaced it.
    if (id !== undefined && id !== this.active?.id) return;
    this.active?.controller.abort();
    this.active = null;
    this.permits.clear();
  }

  async resolve(request: NavigationRequest): Promise<NavigationDecision> {
    // Aborts the request before, which then returns cancelled at its next check of the signal, and
    // clears its permits.
    this.cancel();
    const { requestId, text } = request;
    const controller = new AbortController();
    const { signal } = controller;
    this.active = { id: requestId, controller };
    const assessment: NavigationAssessment = {
      requestId,
      mode: "observe",
      status: this.judge ? "pending" : "unconfigured",
    };
    const decide = (verdict: NavigationVerdict, assessed = assessment): NavigationDecision => ({
      requestId,
      assessment: assessed,
      ...verdict,
    });

    const catalog = await this.catalog(request);
    // Another request may have come while the pages were read. Going on would put permits of the
    // old request into the map that now belongs to the new one.
    if (signal.aborted) return decide({ kind: "cancelled" });
    const { candidates } = catalog;

    const offered = judgmentCandidates(text, candidates);
    // Started before the exact match is known, so the judge is asked either way. A rejection by
    // the judge becomes a status inside assess, which matters because nobody awaits this promise
    // after an exact match.
    const judged = this.judge && this.assess(this.judge, request, offered, signal);
    const exact =
      request.back && isGoingBack(text) ? placeLeft(request, candidates) : exactNavigation(text, candidates);
    // The service may still be asked, but a plain command doesn't wait for it.
    if (exact.length > 0) return decide(this.select(request, exact, catalog));
    // Without the pages the service could only guess at a view.
    if (!judged || catalog.lacksPages) return decide({ kind: "chat" });

    const { judgment, assessment: assessed } = await judged;
    // The wait for the judge leaves time for a newer request, so the signal is checked once more
    // before permits are given.
    if (signal.aborted) return decide({ kind: "cancelled" }, assessed);
    // No judgment means that the judge failed; the assessment already carries the reason.
    if (!judgment) return decide({ kind: "chat" }, assessed);
    // Weighed against the candidates that were offered and not the whole catalog, since the judge
    // has seen no others.
    const weighed = weighJudgment(judgment, offered);
    if (weighed.kind === "ready") return decide(this.select(request, [weighed.candidate], catalog), assessed);
    if (weighed.kind === "clarify")
      return decide(this.clarify(request, weighed.candidates, catalog), assessed);
    return decide({ kind: weighed.kind }, assessed);
  }

  /** The destination as it is now, or null when the permit is no longer good for it. */
  async commit(token: string): Promise<NavigationCandidate | null> {
    const permit = this.permits.get(token);
    if (!permit || !this.isOpen(token, permit)) return null;
    const { request, candidate, scope } = permit;
    const isView = candidate.target.kind === "view";
    // A view needs no pages, so it can be committed even while their store is away.
    const catalog = isView ? viewsOnly() : await this.catalog(request);
    const fresh = catalog.candidates.find(({ id }) => id === candidate.id);
    // The second look at the permit covers the time spent reading: it may have expired, been
    // cancelled or been committed by a parallel call.
    if (!fresh || !this.isOpen(token, permit)) return null;
    // The target of a page includes its revision. If the permit was given for revision 4 and the
    // page is now at 5, the commit yields null, as it does when the pages come from another store.
    const isSame = catalog.scope === scope && isDeepStrictEqual(fresh.target, candidate.target);
    if (!isView && !isSame) return null;
    // The choices that were not taken end here: of five tokens from one question only the chosen
    // one remains, now marked as committed.
    this.permits.clear();
    this.permits.set(token, { ...permit, candidate: fresh, committed: true });
    return fresh;
  }

  async finish(token: string, outcome: NavigationOutcome): Promise<void> {
    const permit = this.permits.get(token);
    if (!permit?.committed) return;
    // Removed before the receipt is awaited, so a second finish in the meantime finds no permit
    // and writes nothing.
    this.permits.delete(token);
    await this.receipt(permit.request.text, permit.candidate.label, outcome);
  }

  private async catalog({ sharing, workspaceId }: NavigationRequest): Promise<NavigationCatalog> {
    const views = viewsOnly();
    if (!sharing || workspaceId === null) return views;
    const reading = this.readScope(workspaceId).catch(() => null);
    // A failed read and a late one both give null. The late read is not stopped, only its result
    // is dropped; an unreferenced timer does not keep the process alive.
    const read = await Promise.race([reading, setTimeout(PAGES_WAIT_MS, null, { ref: false })]);
    // The views can still be matched exactly, while lacksPages keeps resolve from acting on the
    // judge's answer.
    if (!read) return { ...views, lacksPages: true };
    const { identity, pages } = read;
    const candidates = [...views.candidates, ...pageDestinations(workspaceId, pages)];
    return { candidates, scope: identity, pages };
  }

  /** Asks the service, and tells the page what it said unless the request was withdrawn. */
  private async assess(
    judge: NavigationJudge,
    request: NavigationRequest,
    candidates: readonly NavigationCandidate[],
    signal: AbortSignal,
  ): Promise<{ judgment?: NavigationJudgment; assessment: NavigationAssessment }> {
    const assessed = await judge(request, candidates, signal).then(
      (judgment) => ({ judgment, assessment: judgment.assessment }),
      (error: unknown) => ({
        assessment: { requestId: request.requestId, mode: "observe" as const, status: failureStatus(error) },
      }),
    );
    if (!signal.aborted) this.observe(assessed.assessment);
    return assessed;
  }

  private select(
    request: NavigationRequest,
    candidates: readonly NavigationCandidate[],
    catalog: NavigationCatalog,
  ): NavigationVerdict {
    const [only, ...others] = candidates;
    return only && others.length === 0
      ? { kind: "ready", ...this.permit(request, only, catalog.scope) }
      : this.clarify(request, candidates, catalog);
  }

  private clarify(
    request: NavigationRequest,
    candidates: readonly NavigationCandidate[],
    { scope, pages }: NavigationCatalog,
  ): NavigationVerdict {
    // Cut before the names are told apart, so dates and numbers are added only where the choices
    // on offer clash with each other.
    const choices = toldApart(candidates.slice(0, MAX_CHOICES), pages);
    return { kind: "clarify", candidates: choices.map((choice) => this.permit(request, choice, scope)) };
  }

  private permit(
    request: NavigationRequest,
    candidate: NavigationCandidate,
    scope: string | null,
  ): NavigationChoice {
    const token = randomUUID();
    this.permits.set(token, { request, candidate, scope, expires: this.now() + PERMIT_MS, committed: false });
    return { candidate, token };
  }

  private isOpen(token: string, permit: NavigationPermit): boolean {
    // Compares the object and not just the token: commit stores a new object under the same token,
    // so a parallel commit that still holds the old one fails here.
    return this.permits.get(token) === permit && !permit.committed && permit.expires > this.now();
  }
}

/**
 * Built anew for each catalog, so the labels are translated at the time of the request.
 */
const viewsOnly = (): NavigationCatalog => ({
  candidates: applicationDestinations(),
  scope: null,
  pages: [],
});

/** Nothing when it is no longer among the destinations. */
function placeLeft({ back }: NavigationRequest, candidates: readonly NavigationCandidate[]) {
  const key = back && navigationTargetKey(back);
  return candidates.filter(({ target }) => navigationTargetKey(target) === key);
}

function failureStatus(error: unknown): NavigationAssessment["status"] {
  // Only a 401 points to the key; a JudgmentError with any other status ends as unavailable.
  if (error instanceof JudgmentError && error.status === 401) return "authentication";
  return error instanceof NavigationBudgetError ? "budget" : "unavailable";
}

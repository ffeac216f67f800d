import type { ContentNavigationTarget } from "@renderer/navigation/navigation-target";
import {
  isGoingBack,
  type NavigationCandidate,
  type NavigationChoice,
  type NavigationDecision,
  type NavigationOutcome,
  type NavigationRequest,
} from "@shared/assistant/copilot-navigation";
import { type UserPlace, wayBack } from "./place";

interface NavigationPorts {
  api: Pick<typeof window.oruDesktop.copilotNavigation, "resolve" | "commit" | "finish" | "cancel">;
  context(): string;
  current(): UserPlace;
  /** False when the user would rather stay with unsaved text. */
  guard(): Promise<boolean>;
  apply(
    candidate: NavigationCandidate,
    signal: AbortSignal,
    visit: ContentNavigationTarget | null,
  ): Promise<boolean>;
}

interface ActiveNavigation {
  request: NavigationRequest;
  choices: NavigationChoice[];
  /** When it started. */
  context: string;
  controller: AbortController;
  /** From then on the place changes because of it. */
  applying: boolean;
}

/** At most one navigation. It never takes the user away from where they went while it waited. */
export class NavigationController {
  private active: ActiveNavigation | null = null;
  /** Where the last navigation took the user away from. */
  private previous: UserPlace | null = null;

  constructor(private readonly ports: NavigationPorts) {}

  async resolve(input: Omit<NavigationRequest, "back" | "current">): Promise<NavigationDecision> {
    this.cancel();
    const { api, context, current } = this.ports;
    const active: ActiveNavigation = {
      request: { ...input, back: this.previous && wayBack(this.previous), current: current().target },
      choices: [],
      context: context(),
      controller: new AbortController(),
      applying: false,
    };
    this.active = active;
    const decision = await api.resolve(active.request);
    active.choices = choicesOf(decision);
    if (this.valid(active)) return decision;
    return { requestId: decision.requestId, assessment: decision.assessment, kind: "cancelled" };
  }

  async choose(token: string): Promise<NavigationOutcome> {
    const { active } = this;
    if (!active) return "cancelled";
    try {
      return await this.enter(active, token);
    } finally {
      if (this.active === active) this.active = null;
    }
  }

  cancel(): void {
    const { active } = this;
    if (!active) return;
    this.active = null;
    active.controller.abort();
    // The host forgets it with the next request at the latest.
    this.ports.api.cancel(active.request.requestId).catch(() => {});
  }

  /** True when that withdrew a navigation. */
  contextChanged(): boolean {
    if (!this.active || this.valid(this.active)) return false;
    this.cancel();
    return true;
  }

  private valid(active: ActiveNavigation): boolean {
    return this.active === active && (active.applying || active.context === this.ports.context());
  }

  private async enter(active: ActiveNavigation, token: string): Promise<NavigationOutcome> {
    const { api, current, guard, apply } = this.ports;
    if (!this.valid(active) || !(await guard()) || !this.valid(active)) return "cancelled";
    const permitted = await this.redeem(active, token);
    if (!this.valid(active)) return "cancelled";
    if (!permitted) return "failed";

    const left = current();
    active.applying = true;
    const { signal } = active.controller;
    const visit = isGoingBack(active.request.text) ? (this.previous?.visit ?? null) : null;
    const opened = await apply(permitted.candidate, signal, visit).catch(() => false);
    const outcome = signal.aborted ? "cancelled" : opened ? "opened" : "failed";
    if (outcome === "opened") this.previous = left;
    await api.finish(permitted.token, outcome);
    return outcome;
  }

  /** Asks anew where the permit is void: the user took their time, or the page was changed meanwhile. */
  private async redeem(active: ActiveNavigation, token: string): Promise<NavigationChoice | null> {
    const { api } = this.ports;
    const candidate = await api.commit(token);
    if (candidate) return { candidate, token };
    if (!this.valid(active)) return null;
    const wanted = active.choices.find((choice) => choice.token === token)?.candidate.id;
    const again = choicesOf(await api.resolve(active.request)).find(
      (choice) => choice.candidate.id === wanted,
    );
    const renewed = again && (await api.commit(again.token));
    return renewed ? { candidate: renewed, token: again.token } : null;
  }
}

function choicesOf(decision: NavigationDecision): NavigationChoice[] {
  if (decision.kind === "ready") return [decision];
  return decision.kind === "clarify" ? decision.candidates : [];
}

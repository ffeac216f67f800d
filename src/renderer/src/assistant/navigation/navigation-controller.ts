import type {
  NavigationCandidate,
  NavigationDecision,
  NavigationOutcome,
  NavigationRequest,
  NavigationTarget,
} from "@shared/assistant/copilot-navigation";

interface NavigationPorts {
  api: Pick<typeof window.oruDesktop.copilotNavigation, "resolve" | "commit" | "finish" | "cancel">;
  context(): string;
  current(): NavigationTarget | null;
  /** False when the user would rather stay with unsaved text. */
  guard(): Promise<boolean>;
  apply(candidate: NavigationCandidate, signal: AbortSignal): Promise<boolean>;
}

interface ActiveNavigation {
  id: string;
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
  private previous: NavigationTarget | null = null;

  constructor(private readonly ports: NavigationPorts) {}

  async resolve(input: Omit<NavigationRequest, "back" | "current">): Promise<NavigationDecision> {
    this.cancel();
    const { api, context, current } = this.ports;
    const active = {
      id: input.requestId,
      context: context(),
      controller: new AbortController(),
      applying: false,
    };
    this.active = active;
    const decision = await api.resolve({ ...input, back: this.previous, current: current() });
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
    this.ports.api.cancel(active.id).catch(() => {});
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
    const candidate = await api.commit(token);
    if (!this.valid(active)) return "cancelled";
    if (!candidate) return "failed";

    const left = current();
    active.applying = true;
    const { signal } = active.controller;
    const opened = await apply(candidate, signal).catch(() => false);
    const outcome = signal.aborted ? "cancelled" : opened ? "opened" : "failed";
    if (outcome === "opened") this.previous = left;
    await api.finish(token, outcome);
    return outcome;
  }
}

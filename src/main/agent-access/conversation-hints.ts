import { sha256 } from "@main/util/digest";
import { type ConversationSurface, validConversationSurface } from "@shared/content/workspace-conversation";

const MAX_PENDING = 32;
const LIFETIME_MS = 600_000;

interface PendingHint {
  /** Of the message's text. */
  hash: string;
  surface?: ConversationSurface;
  expires: number;
}

/** What the user was looking at with each message that an engine has yet to ask about. */
export class ConversationHints {
  private pending: PendingHint[] = [];

  constructor(
    private readonly workspaceId: string,
    private readonly clock: () => number = Date.now,
  ) {}

  /** The result takes the hint back. */
  readonly prepare = (message: string, surface?: unknown): (() => void) => {
    const belongsHere = validConversationSurface(surface) && surface.workspaceId === this.workspaceId;
    const hint = {
      hash: sha256(message),
      expires: this.clock() + LIFETIME_MS,
      ...(belongsHere && { surface: structuredClone(surface) }),
    };
    this.pending = [...this.unexpired().slice(1 - MAX_PENDING), hint];
    return () => {
      this.pending = this.pending.filter((other) => other !== hint);
    };
  };

  take(hash: string): ConversationSurface | undefined {
    this.pending = this.unexpired();
    const hint = this.pending.find((other) => other.hash === hash);
    // An engine may rewrite a message or join several. No hint may then go to one that it wasn't meant for.
    this.pending = hint ? this.pending.filter((other) => other !== hint) : [];
    return hint?.surface;
  }

  private unexpired(): PendingHint[] {
    const now = this.clock();
    return this.pending.filter(({ expires }) => expires > now);
  }
}

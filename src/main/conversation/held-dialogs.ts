import type { BlockingUiRequest } from "@shared/engine/extension-ui";

interface HeldDialog {
  request: BlockingUiRequest;
  receivedAt: number;
}

/** The unanswered dialogs of one engine: at most one sent to the page, the others waiting in order of arrival. */
export class HeldDialogs {
  private delivered?: HeldDialog;
  private queue: HeldDialog[] = [];

  constructor(private readonly now: () => number) {}

  /** A delivered dialog counts even when expired: only a flush takes it away. */
  count(): number {
    this.reap();
    return this.queue.length + (this.delivered ? 1 : 0);
  }

  has(id: string): boolean {
    return this.delivered?.request.id === id || this.queue.some(({ request }) => request.id === id);
  }

  /** True when it was delivered at once. */
  add(request: BlockingUiRequest, mayDeliver: boolean): boolean {
    const dialog = { request, receivedAt: this.now() };
    const delivers = mayDeliver && !this.delivered;
    if (delivers) this.delivered = dialog;
    else this.queue.push(dialog);
    return delivers;
  }

  remove(id: string): void {
    if (this.delivered?.request.id === id) this.delivered = undefined;
    this.queue = this.queue.filter(({ request }) => request.id !== id);
  }

  /** The delivered dialog while it is alive; an expired one is dropped. */
  keepDelivered(): BlockingUiRequest | undefined {
    if (this.delivered && this.isExpired(this.delivered)) this.delivered = undefined;
    return this.delivered?.request;
  }

  /** The dialog that is delivered next, if the place is free and one waits. */
  promote(): BlockingUiRequest | undefined {
    if (this.delivered) return undefined;
    this.reap();
    this.delivered = this.queue.shift();
    return this.delivered?.request;
  }

  private reap(): void {
    this.queue = this.queue.filter((dialog) => !this.isExpired(dialog));
  }

  private isExpired({ request: { timeout }, receivedAt }: HeldDialog): boolean {
    return typeof timeout === "number" && this.now() - receivedAt >= timeout;
  }
}

import type { Frame } from "./wire-frames";

/** So often one side confirms what it has received, and the other forgets it. */
const FRAMES_PER_CONFIRMATION = 64;

export interface LinePosition {
  received: number;
  /** The first frame that will be sent again. */
  repeatsFrom: number;
}

/**
 * One end's memory of the line between page and host. The browser's network process may end, and with it every socket,
 * while page and host live on. The next socket then goes on at the very frame, so nothing is lost and no call made twice.
 */
export class LineMemory {
  /** What was sent and is not confirmed. */
  readonly unconfirmed: Frame[] = [];
  private confirmed = 0;
  private received = 0;
  private repeats = 0;

  constructor(private readonly confirm: (received: number) => void) {}

  get position(): LinePosition {
    return { received: this.received, repeatsFrom: this.confirmed };
  }

  /** Takes the other end's position, which comes with a new socket. */
  goOnFrom({ received, repeatsFrom }: LinePosition): void {
    this.forget(received);
    this.repeats = this.received - repeatsFrom;
  }

  forget(received: number): void {
    if (received <= this.confirmed) return;
    this.unconfirmed.splice(0, received - this.confirmed);
    this.confirmed = received;
  }

  /** Counts a frame. False for one that had arrived before. */
  isNew(): boolean {
    if (this.repeats > 0) {
      this.repeats--;
      return false;
    }
    this.received++;
    if (this.received % FRAMES_PER_CONFIRMATION === 0) this.confirm(this.received);
    return true;
  }
}

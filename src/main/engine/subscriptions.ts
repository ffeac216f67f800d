/*
 * Passes each payload from `emit` to the listeners of the same name; a name without an emitter is
 * skipped.
 */
import { createEmitter, type Emitter, type Unsubscribe } from "@shared/util/emitter";

/** One emitter for each name of `Payloads`, made when somebody first listens. */
export class Subscriptions<Payloads> {
  /**
   * Without a prototype, a name such as "toString" finds no inherited function where an emitter is
   * expected.
   */
  private emitters: { [Name in keyof Payloads]?: Emitter<[Payloads[Name]]> } = Object.create(null);

  on<Name extends keyof Payloads>(name: Name, listener: (payload: Payloads[Name]) => void): Unsubscribe {
    const emitter = this.emitters[name] ?? createEmitter<[Payloads[Name]]>();
    this.emitters[name] = emitter;
    return emitter.on(listener);
  }

  emit<Name extends keyof Payloads>(name: Name, payload: Payloads[Name]): void {
    this.emitters[name]?.emit(payload);
  }

  clear(): void {
    this.emitters = Object.create(null);
  }
}

export type Unsubscribe = () => void;

/** The subscribing half of an emitter, for interfaces that only let others listen. */
export type Subscribe<Args extends unknown[] = []> = (listener: (...args: Args) => void) => Unsubscribe;

export interface Emitter<Args extends unknown[] = []> {
  on: Subscribe<Args>;
  emit(...args: Args): void;
}

/** One kind of event. Listeners run in the order they subscribed; the same function may subscribe twice. */
export function createEmitter<Args extends unknown[] = []>(): Emitter<Args> {
  let subscriptions: { listener: (...args: Args) => void }[] = [];
  return {
    on(listener) {
      const subscription = { listener };
      subscriptions = [...subscriptions, subscription];
      return () => {
        subscriptions = subscriptions.filter((other) => other !== subscription);
      };
    },
    emit(...args) {
      for (const { listener } of subscriptions) listener(...args);
    },
  };
}

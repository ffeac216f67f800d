export interface StaleGuard {
  /** Call before a request; the check it returns holds until the next `begin` or `drop`. */
  begin(): () => boolean;
  /** Lets no reply through that is still under way. */
  drop(): void;
}

/** Lets only the reply of the latest request through. */
export function createStaleGuard(): StaleGuard {
  let latest = 0;
  return {
    begin() {
      const own = ++latest;
      return () => own === latest;
    },
    drop: () => void latest++,
  };
}

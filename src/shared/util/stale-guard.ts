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

/** Uses the reply, or fails with it, only while it belongs to the newest request. */
export async function takeNewest<Reply>(
  { begin }: StaleGuard,
  reply: Promise<Reply>,
  use: (reply: Reply) => void,
): Promise<void> {
  const isNewest = begin();
  try {
    const arrived = await reply;
    if (isNewest()) use(arrived);
  } catch (error) {
    if (isNewest()) throw error;
  }
}

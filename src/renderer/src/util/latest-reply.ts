import { useEffect, useState } from "react";

/** Marks the start of a request. The answer tells whether it is still the newest one. */
type BeginRequest = () => () => boolean;

/** Only the newest request may change a view; once it is dropped, none may. */
export function latestReply() {
  let current = 0;
  const begin: BeginRequest = () => {
    const own = ++current;
    return () => own === current;
  };
  return { begin, drop: () => void current++ };
}

type LatestReply = ReturnType<typeof latestReply>;

/** Uses the reply, or fails with it, only while it belongs to the newest request. */
export async function takeNewest<Reply>(
  { begin }: LatestReply,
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

/** For the life of a view. */
export function useLatestReply(): BeginRequest {
  const [latest] = useState(latestReply);
  useEffect(() => latest.drop, [latest]);
  return latest.begin;
}

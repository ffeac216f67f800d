/** One place in an engine's queue. Without an id, whatever stands there came from inside the engine. */
export interface QueuePlace {
  text: string;
  id: string | null;
}

/**
 * The queue after an engine has told its texts anew. It gives them no ids and may have rewritten them, so each is
 * followed by its place: the queue loses only its first ones, and gets new ones at its end.
 */
export function followQueue(
  before: readonly QueuePlace[],
  texts: readonly string[],
  nameNewcomer: (text: string) => string | null,
): { places: QueuePlace[]; left: QueuePlace[] } {
  const isRest = (start: number) => before.slice(start).every(({ text }, index) => text === texts[index]);
  let gone = 0;
  while (!isRest(gone)) gone++;
  const rest = before.slice(gone);
  const added = texts.slice(rest.length).map((text) => ({ text, id: nameNewcomer(text) }));
  return { places: [...rest, ...added], left: before.slice(0, gone) };
}

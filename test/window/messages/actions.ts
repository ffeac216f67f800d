import { PERMISSION_MODES, type PermissionMode } from "@shared/permissions/permission-mode";
import { ENGINE_MOODS, type EngineMood } from "./engine-moods";

/** What the user types, with the mark that tells it from every other message, or without. */
const WORDINGS = [
  (mark: string) => `answer ${mark}`,
  (mark: string) => `work slowly on ${mark}`,
  (mark: string) => `look slowly at ${mark}`,
  (mark: string) => `/note ${mark}`,
  (mark: string) => `/plan ${mark}`,
  () => "pay «a hundred»",
  () => "/review",
];

/** One thing that a user does, or that happens to them. A number chooses among what is there by then. */
export type Action =
  | { do: "send"; text: string; picture?: boolean }
  | { do: "pause"; ms: number }
  | { do: "stop" }
  | { do: "show project"; place: number }
  | { do: "show conversation"; place: number }
  | { do: "new conversation" }
  | { do: "choose mode"; mode: PermissionMode }
  | { do: "engines are"; mood: EngineMood }
  | { do: "kill engine"; place: number }
  | { do: "freeze engine"; place: number }
  | { do: "wake engines" }
  | { do: "reload" }
  | { do: "kill browser" }
  | { do: "quit" }
  | { do: "kill host" };

export function randomActions(seed: number, count: number): Action[] {
  let state = seed;
  function random(below: number): number {
    state = (state * 48_271) % 2_147_483_647;
    return state % below;
  }
  // Neighbouring seeds begin alike.
  for (let skipped = 0; skipped < 10; skipped++) random(1);
  const oneOf = <Item>(items: readonly Item[]) => items[random(items.length)]!;
  let sent = 0;

  function send(): Action {
    const mark = `«${++sent}»`;
    const text = oneOf(WORDINGS)(mark);
    // Of those that are alike, nobody could say which has lost its picture.
    const picture = random(6) === 0 && text.includes(mark);
    return { do: "send", text, ...(picture && { picture }) };
  }
  const kinds: [weight: number, make: () => Action][] = [
    [40, send],
    [12, () => ({ do: "pause", ms: random(800) })],
    [4, () => ({ do: "stop" })],
    [8, () => ({ do: "show project", place: random(2) })],
    [8, () => ({ do: "show conversation", place: random(4) })],
    [2, () => ({ do: "new conversation" })],
    [4, () => ({ do: "choose mode", mode: oneOf(PERMISSION_MODES) })],
    [12, () => ({ do: "engines are", mood: random(2) ? "willing" : oneOf(ENGINE_MOODS) })],
    [4, () => ({ do: "kill engine", place: random(4) })],
    [2, () => ({ do: "freeze engine", place: random(4) })],
    [3, () => ({ do: "wake engines" })],
    [4, () => ({ do: "reload" })],
    [1, () => ({ do: "kill browser" })],
    [1, () => ({ do: "quit" })],
    [1, () => ({ do: "kill host" })],
  ];
  const makers = kinds.flatMap(([weight, make]) => Array<() => Action>(weight).fill(make));
  return Array.from({ length: count }, () => oneOf(makers)());
}

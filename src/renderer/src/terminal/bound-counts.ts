import type { Terminal } from "@xterm/xterm";

/** What repeats, moves, inserts or deletes as often as its number says. */
const COUNTING = ["@", "b", "I", "L", "M", "P", "S", "T", "X", "Z"];

interface Sequence {
  params: Int32Array;
}

/** The emulator's own: the handlers that it offers get a copy of the numbers. */
interface Parser {
  registerCsiHandler(id: { final: string }, handle: (sequence: Sequence) => boolean): void;
}

/** Lets no number count for more than the screen holds: a few characters would otherwise keep the window for minutes. */
export function boundCounts(emulator: Terminal): void {
  const { _core } = emulator as unknown as { _core: { _inputHandler: { _parser: Parser } } };
  for (const final of COUNTING) {
    _core._inputHandler._parser.registerCsiHandler({ final }, ({ params }) => {
      params[0] = Math.min(params[0] ?? 0, Math.max(emulator.rows, emulator.cols));
      return false;
    });
  }
}

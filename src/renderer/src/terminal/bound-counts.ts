import type { Terminal } from "@xterm/xterm";

/** What repeats, moves, inserts or deletes as often as its number says. */
const COUNTING = { rows: ["L", "M", "S", "T"], cols: ["@", "b", "I", "P", "X", "Z"] } as const;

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
  for (const side of ["rows", "cols"] as const) {
    for (const final of COUNTING[side]) {
      _core._inputHandler._parser.registerCsiHandler({ final }, ({ params }) => {
        params[0] = Math.min(params[0] ?? 0, emulator[side]);
        return false;
      });
    }
  }
}

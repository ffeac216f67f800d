import { withoutPiledMarks } from "@renderer/util/piled-marks";

/** The emulator looks at the clock only between two pieces. */
const PIECE_LENGTH = 2048;
/** Pieces that wait inside the emulator, where they can't be taken back. */
const PIECES_AHEAD = 32;
/** Less than this is drawn before anyone would notice a wait. */
const FLOOD_LENGTH = 256 * 1024;
const MAX_BACKLOG_LENGTH = 32 * 1024 * 1024;

/** Output that a program wrote faster than the emulator draws. */
export class OutputBacklog {
  private pieces: string[] = [];
  private length = 0;
  private ahead = 0;

  constructor(private readonly emulator: { write(data: string, done: () => void): void }) {}

  add(output: string): void {
    const data = withoutPiledMarks(output);
    for (let start = 0; start < data.length; start += PIECE_LENGTH) {
      this.pieces.push(data.slice(start, start + PIECE_LENGTH));
    }
    this.length += data.length;
    // What would scroll out of the history anyway gives way, before an endless flood fills the memory.
    while (this.length > MAX_BACKLOG_LENGTH) this.take();
    this.feed();
  }

  /** For an interrupt: as a terminal's driver does, drop what was not shown yet, or the flood seems to go on. */
  skipFlood(): void {
    if (this.length > FLOOD_LENGTH) this.clear();
  }

  clear(): void {
    this.pieces = [];
    this.length = 0;
  }

  private take(): string {
    const piece = this.pieces.shift() ?? "";
    this.length -= piece.length;
    return piece;
  }

  private feed(): void {
    while (this.ahead < PIECES_AHEAD && this.length > 0) {
      this.ahead++;
      this.emulator.write(this.take(), () => {
        this.ahead--;
        this.feed();
      });
    }
  }
}

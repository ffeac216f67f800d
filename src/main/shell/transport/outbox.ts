import type { Duplex } from "node:stream";
import type { LineMemory } from "@shared/shell/line-memory";
import { type Frame, type HostMessage, toFrames } from "@shared/shell/wire-frames";
import type { WebSocket } from "ws";

/** How much is written before the event loop gets a turn and the page the time to read it. */
const BURST_BYTES = 256 * 1024;

/** The one queue of replies and events to a page, over one socket after another. */
export class Outbox {
  private readonly queue: Iterator<Frame, void>[] = [];
  private line: { socket: WebSocket; stream: Duplex } | undefined;
  private isPumping = false;

  constructor(private readonly memory: LineMemory) {}

  /** Throws if a value can't be cloned. */
  post(message: HostMessage): void {
    this.queue.push(toFrames(message));
    this.start();
  }

  /** Begins with what the last socket may have lost. */
  useSocket(socket: WebSocket, stream: Duplex): void {
    this.line = { socket, stream };
    for (const frame of this.memory.unconfirmed) socket.send(frame);
    this.isPumping = false;
    this.start();
  }

  private start(): void {
    if (this.isPumping || !this.line) return;
    this.isPumping = true;
    process.nextTick(this.pump);
  }

  private readonly pump = () => {
    const { queue, line } = this;
    if (!line) return;
    const { socket, stream } = line;
    const resume = (error?: Error) => {
      if (!error && line === this.line) setImmediate(this.pump);
    };
    let written = 0;
    let finished = 0;
    // A burst of small messages leaves as one write.
    stream.cork();
    for (let frames = queue[0]; frames && written < BURST_BYTES; frames = queue[finished]) {
      const next = frames.next();
      if (next.done) {
        finished++;
      } else {
        written += next.value.length;
        this.memory.unconfirmed.push(next.value);
        socket.send(next.value, written < BURST_BYTES ? undefined : resume);
      }
    }
    stream.uncork();
    queue.splice(0, finished);
    this.isPumping = written >= BURST_BYTES;
  };
}

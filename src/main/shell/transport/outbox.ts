import type { Duplex } from "node:stream";
import { type Frame, type HostMessage, toFrames } from "@shared/shell/wire-frames";
import type { WebSocket } from "ws";

/** How much is written before the event loop gets a turn and the page the time to read it. */
const BURST_BYTES = 256 * 1024;

/** The one queue of replies and events to a page. The returned function throws if a value can't be cloned. */
export function createOutbox(socket: WebSocket, stream: Duplex): (message: HostMessage) => void {
  const queue: Iterator<Frame, void>[] = [];
  let isPumping = false;

  function pump() {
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
        socket.send(next.value, written < BURST_BYTES ? undefined : resume);
      }
    }
    stream.uncork();
    queue.splice(0, finished);
    isPumping = written >= BURST_BYTES;
  }

  function resume(error?: Error) {
    if (error) queue.length = 0;
    else setImmediate(pump);
  }

  return (message) => {
    if (socket.readyState !== socket.OPEN) return;
    queue.push(toFrames(message));
    if (isPumping) return;
    isPumping = true;
    process.nextTick(pump);
  };
}

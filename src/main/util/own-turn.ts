import { setImmediate as nextTurn } from "node:timers/promises";
import { createSerialQueue } from "@shared/util/serial-queue";

const inOrder = createSerialQueue();

/** Each caller goes on in a turn of the event loop of its own, so that many short stalls don't add up to a long one. */
export const ownTurn = () => inOrder(() => nextTurn());

import { setTimeout as sleep } from "node:timers/promises";
import { now, state } from "./state.js";
import { send } from "./wire.js";

const USAGE = { input: 120, output: 30 };

const update = (assistantMessageEvent) => send({ type: "message_update", assistantMessageEvent });

/** The messages of one agent run, as they are streamed to the host and written to the session. */
export class Transcript {
  messages = [];
  /** The assistant message being streamed. */
  draft = undefined;

  add(fields) {
    const message = { ...fields, timestamp: now() };
    send({ type: "message_start", message });
    return this.#commit(message);
  }

  addUser({ message: text, images = [] }) {
    const pictures = images.map(({ mimeType, data }) => ({ type: "image", mimeType, data }));
    this.add({ role: "user", content: [{ type: "text", text }, ...pictures] });
  }

  /** `type` is "text" or "thinking". Pieces are cut between code points, as a model's tokens are. */
  async stream(type, text, { chunk = 3, everyMs = 10 }, signal) {
    const { content } = this.#open();
    if (content.at(-1)?.type !== type) content.push({ type, [type]: "" });
    const contentIndex = content.length - 1;
    let due = performance.now();
    for (const [delta] of text.matchAll(new RegExp(`.{1,${chunk}}`, "gsu"))) {
      content[contentIndex][type] += delta;
      update({ type: `${type}_delta`, contentIndex, delta });
      // Timers know no less than a millisecond, so a faster pace is kept by the clock.
      due += everyMs;
      const waits = everyMs >= 1 || due > performance.now();
      if (waits) await sleep(everyMs, undefined, { signal });
    }
    update({ type: `${type}_end`, contentIndex });
  }

  addToolCall(id, { name, args = {} }) {
    const contentIndex = this.#open().content.push({ type: "toolCall", id, name, arguments: args }) - 1;
    update({ type: "toolcall_start", contentIndex, toolCall: { id, name } });
    update({ type: "toolcall_delta", contentIndex, delta: JSON.stringify(args), toolCall: { id, name } });
    update({ type: "toolcall_end", contentIndex, toolCall: { id, name, arguments: args } });
  }

  finishAnswer(stopReason, errorMessage) {
    const message = { ...this.#open(), usage: USAGE, stopReason, errorMessage };
    this.draft = undefined;
    return this.#commit(message);
  }

  #open() {
    if (!this.draft) {
      const { provider, id: model } = state.model;
      this.draft = { role: "assistant", content: [], provider, model, timestamp: now() };
      send({ type: "message_start", message: this.draft });
    }
    return this.draft;
  }

  #commit(message) {
    state.session.append("message", { message });
    this.messages.push(message);
    send({ type: "message_end", message });
    return message;
  }
}

import { randomUUID } from "node:crypto";
import { send } from "./wire.js";

const BLOCKING = new Set(["select", "confirm", "input", "editor"]);

/** Dialog id to the function that settles it. */
const waiting = new Map();

function sendRequest(request) {
  const frame = { type: "extension_ui_request", id: randomUUID(), ...request };
  send(frame);
  return frame.id;
}

/** Resolves to the user's answer: a boolean for a confirmation, else a text. A notice resolves at once. */
export function ask(request) {
  const id = sendRequest(request);
  if (!BLOCKING.has(request.method)) return Promise.resolve("");
  return new Promise((resolve) => {
    const settle = ({ confirmed = false, value = "" }) => {
      clearTimeout(timer);
      waiting.delete(id);
      resolve(request.method === "confirm" ? confirmed : value);
    };
    const giveUp = () => {
      sendRequest({ method: "cancel", targetId: id });
      settle({});
    };
    const timer = request.timeout && setTimeout(giveUp, request.timeout);
    waiting.set(id, settle);
  });
}

export function answerDialog(response) {
  waiting.get(response.id)?.(response);
}

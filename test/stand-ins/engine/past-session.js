import { utimesSync } from "node:fs";
import { Session } from "./session.js";
import { projectDirectory } from "./session-store.js";

const MESSAGE_INTERVAL_MS = 1000;

/** A text stands for a plain message: the user's at even places, the assistant's at odd ones. */
function toMessage(item, index) {
  const message = typeof item === "string" ? { content: [{ type: "text", text: item }] } : item;
  if ((message.role ?? (index % 2 ? "assistant" : "user")) !== "assistant")
    return { role: "user", ...message };
  const usage = { input: 120, output: 30 };
  return { role: "assistant", provider: "stub", model: "stub-large", usage, stopReason: "stop", ...message };
}

/** Writes the file that a conversation ending at `time` would have left, and returns its path. */
export function writePastSession(details, env = process.env) {
  const { kind = "oru", cwd, messages = [], name, parentSession, time = Date.now() } = details;
  const begun = time - messages.length * MESSAGE_INTERVAL_MS;
  const session = Session.create({
    kind,
    cwd,
    parentSession,
    time: begun,
    directory: projectDirectory(kind, cwd, env),
  });
  session.append("model_change", { provider: "stub", modelId: "stub-large" }, begun);
  for (const [index, item] of messages.entries()) {
    const timestamp = begun + (index + 1) * MESSAGE_INTERVAL_MS;
    session.append("message", { message: { timestamp, ...toMessage(item, index) } }, timestamp);
  }
  if (name) session.rename(name);
  utimesSync(session.file, new Date(time), new Date(time));
  return session.file;
}

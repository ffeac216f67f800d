import { execFileSync, spawn } from "node:child_process";
import { once } from "node:events";
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { createInterface } from "node:readline";
import type { AgentEngineKind } from "@shared/engine/engine-kind";
import { type Frame, installEngine } from "@test/support/engine";
import { tempDir } from "@test/support/sandbox";
import { expect, onTestFinished, test } from "vitest";

const program = (kind: AgentEngineKind) => join(process.env.HOME!, ".local/bin", kind);

/**
 * Starts an engine in an empty folder of its own, where relative paths such as "a.md" end up, and
 * kills it when the test finishes, whether it passed or not.
 */
function connect(kind: AgentEngineKind, args: string[] = [], env = {}) {
  const cwd = tempDir();
  const child = spawn(program(kind), ["--mode", "rpc", ...args], { cwd, env: { ...process.env, ...env } });
  onTestFinished(() => void child.kill("SIGKILL"));
  const frames: Frame[] = [];
  createInterface(child.stdout).on("line", (line) => frames.push(JSON.parse(line)));
  const send = (frame: Frame) => child.stdin.write(`${JSON.stringify(frame)}\n`);
  // Searches the frames from the start, so a frame that came before the call is found as well.
  // With several matches it gives the first, which makes event unfit for waiting for a second
  // frame of the same type.
  async function until(found: (frame: Frame) => boolean) {
    await expect.poll(() => frames.some(found)).toBe(true);
    return frames.find(found)!;
  }
  // A fresh id ties the reply to its command, since other frames can arrive in between.
  async function request(frame: Frame) {
    const id = crypto.randomUUID();
    send({ ...frame, id });
    return (await until((reply) => reply.id === id)).data as Record<string, unknown>;
  }
  return {
    child,
    cwd,
    frames,
    send,
    request,
    event: (type: string) => until((frame) => frame.type === type),
  };
}

test("a turn with a tool call asks, changes the file and reports in the engines' order", async () => {
  const tool = {
    name: "edit",
    args: { path: "a.md" },
    updates: ["half"],
    write: { path: "a.md", content: "new" },
  };
  installEngine({ turns: [{ steps: [{ think: "Hm" }, { tool }, { say: "Done" }] }] });
  const quon = connect("quon", [], { ORU_DESKTOP_PERMISSION_MODE: "ask-edits" });
  await quon.request({ type: "prompt", message: "Fix it" });
  // The edit waits for this dialog; the answer has to carry the same id.
  const { id } = await quon.event("extension_ui_request");
  quon.send({ type: "extension_ui_response", id, confirmed: true });
  await quon.event("prompt_result");

  // Updates are dropped because their number depends on how the text is cut up. Each start and end
  // pair is folded into "message", which leaves four: the prompt, the answer with the tool call,
  // the tool's result and "Done".
  const order = quon.frames.map(({ type }) => type).filter((type) => type !== "message_update");
  expect(order.join(" ").replaceAll("message_start message_end", "message")).toBe(
    "ready response agent_start message message tool_execution_start extension_ui_request " +
      "tool_execution_update tool_execution_end message turn_end message turn_end agent_end prompt_result",
  );
  expect(readFileSync(join(quon.cwd, "a.md"), "utf8")).toBe("new");
});

test("queued messages are answered before the run ends, steering first", async () => {
  // The hold keeps the run open after "A", so the next two messages are queued instead of starting
  // runs of their own. They don't match "one" and get the default answer.
  const engine = installEngine({ turns: [{ match: "one", steps: [{ say: "A" }, { hold: "go" }] }] });
  const oru = connect("oru");
  await oru.request({ type: "prompt", message: "one" });
  await oru.request({ type: "follow_up", message: "three" });
  // Sent after the follow-up, yet expected before it in the transcript.
  await oru.request({ type: "steer", message: "two" });
  engine.release("go");
  const texts = ["one", "A", "two", "You said: two", "three", "You said: three"];
  expect((await oru.event("agent_end")).messages).toMatchObject(
    texts.map((text) => ({ content: [{ text }] })),
  );
});

test("Quon keeps a stopped answer and its title in the file, and forgets the answer on reloading", async () => {
  // Nothing releases this hold, so the answer stays unfinished until the abort.
  installEngine({ turns: [{ steps: [{ say: "Half" }, { hold: "never" }] }] });
  const quon = connect("quon");
  await quon.request({ type: "prompt", message: "Go" });
  await quon.request({ type: "abort" });
  await quon.event("agent_end");
  // The sign takes three bytes in UTF-8, so this title has 600 and can't fit in the 255 bytes
  // expected of the file's first line.
  await quon.request({ type: "set_session_name", name: "名".repeat(200) });
  const file = String((await quon.request({ type: "get_state" })).sessionFile);
  quon.child.kill();
  // The last entry, session_exit, is written as the engine shuts down, so the file is read only
  // after that.
  await once(quon.child, "exit");

  const lines = readFileSync(file, "utf8").trimEnd().split("\n");
  expect(Buffer.byteLength(lines[0]!)).toBe(255);
  expect(lines.slice(-2).map((line) => JSON.parse(line))).toMatchObject([
    { message: { stopReason: "aborted" } },
    { customType: "session_exit" },
  ]);
  // The aborted answer is still in the file, but a process started with --session leaves it out of
  // its messages.
  const reloaded = connect("quon", ["--session", file]);
  expect((await reloaded.request({ type: "get_messages" })).messages).toMatchObject([{ role: "user" }]);
});

test("an extension's hook decides about tool calls, and a missing extension is reported", async () => {
  // `ifDenied` holds the steps to play when the call is blocked. The hook below gives the tool's
  // name as its reason, so "bash" should come back as the text of the failed result.
  installEngine({ turns: [{ steps: [{ tool: { name: "bash" }, ifDenied: [{ say: "Sorry" }] }] }] });
  const extension = join(tempDir(), "guard.mjs");
  writeFileSync(
    extension,
    "export default (api) => api.onToolCall(({ name }) => ({ block: true, reason: name }));",
  );
  const oru = connect("oru", ["-e", extension, "-e", "/missing.js"]);
  await oru.request({ type: "prompt", message: "Go" });
  expect(await oru.event("extension_error")).toMatchObject({ extensionPath: "/missing.js" });
  // The first two are the prompt and the message with the tool call, which don't matter here.
  expect((await oru.event("agent_end")).messages).toMatchObject([
    {},
    {},
    { isError: true, content: [{ text: "bash" }] },
    { content: [{ text: "Sorry" }] },
  ]);
});

test("after negotiation a large frame goes out in pieces", async () => {
  // Each "é" is two bytes in UTF-8, so the text alone is 1.2 million bytes.
  installEngine({ turns: [{ steps: [{ local: "é".repeat(600_000) }] }] });
  const quon = connect("quon");
  await quon.request({ type: "negotiate_protocol", protocolVersion: 2 });
  await quon.request({ type: "prompt", message: "/big" });
  await quon.event("prompt_result");
  const pieces = quon.frames.filter(({ type }) => type === "rpc_chunk");
  // The bytes are joined before they are decoded, as a cut can fall in the middle of a two-byte
  // character.
  const whole = Buffer.concat(pieces.map(({ data }) => Buffer.from(String(data), "base64")));
  expect(JSON.parse(whole.toString()).text).toHaveLength(600_000);
});

test("one-shot runs answer the prompt on their input", () => {
  const engine = installEngine({ oneShots: [{ match: "diff", text: "Fix the title" }] });
  expect(String(execFileSync(program("oru"), ["-p", "--mode", "json"], { input: "a diff" }))).toContain(
    "Fix the title",
  );
  expect(JSON.parse(String(execFileSync(program("quon"), ["plugin", "list", "--json"])))).toHaveProperty(
    "npm",
  );
  // Both processes have ended by now, and each is expected in the log, in the order they ran.
  expect(engine.oneShots()).toMatchObject([
    { kind: "oru", received: [{ message: "a diff" }] },
    { kind: "quon" },
  ]);
});

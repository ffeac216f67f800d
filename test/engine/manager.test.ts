/*
 * Runs `OruRpcManager` against real child processes that play a scripted engine: starting,
 * failing, stopping, and the traffic of a running one. `configureEngine` comes before the
 * manager's start because it sets up what the lookup will find. `newManager` gathers notices and
 * engine events in two lists. A successful start leaves "starting" and "running" in the first,
 * which is why later tests look at the notices from the third on.
 */
import { mkdirSync, renameSync, symlinkSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { setOruExecutableOverride } from "@main/engine/lookup/oru-cli";
import { OruRpcManager } from "@main/engine/oru-rpc-manager";
import { RpcTimeoutError } from "@main/engine/rpc/pending-requests";
import type { OruStartupTimeouts } from "@main/engine/rpc/startup";
import { sendSignal } from "@main/util/reaper";
import type { RpcEvent } from "@shared/engine/events";
import { encodeValue } from "@shared/shell/wire-values";
import { tempDir } from "@test/support/sandbox";
import { describe, expect, it, onTestFinished, vi } from "vitest";
import { entryPoint } from "../stand-ins/engine/install.js";
import { configureEngine } from "./engine-host";
import { isRunning } from "./is-running";

function newManager(timeouts?: Partial<OruStartupTimeouts>) {
  const manager = new OruRpcManager(timeouts);
  // Status changes, phases, exits and unparsed lines share one list, so a test can check their
  // order among each other.
  const notices: string[] = [];
  const events: RpcEvent[] = [];
  manager.on("status-change", (status) => notices.push(status));
  manager.on("startup-phase", (phase) => notices.push(phase));
  manager.on("exit", ({ code }) => notices.push(`exit ${code}`));
  manager.on("parse-error", (line) => notices.push(`unparsed ${line}`));
  manager.on("event", (event) => events.push(event));
  // Registered at once, so a failing test leaves no engine process behind.
  onTestFinished(() => manager.stopAndWait());
  const turn = async (message = "hi") => {
    // The listener is set before the prompt goes out, since the turn may end before the reply has
    // been handled.
    const ended = new Promise((resolve) => manager.onEvent("agent_end", resolve));
    await manager.sendCommand({ type: "prompt", message });
    await ended;
  };
  return { manager, notices, events, turn };
}

describe("starting", () => {
  it.each(["oru", "quon"] as const)("%s is started once for overlapping calls", async (kind) => {
    const engine = configureEngine({ kind });
    const { manager, notices, events } = newManager();
    // The second call joins the start under way and its options are ignored: there is one process,
    // and its arguments name no model.
    const starts = Promise.all([manager.start(), manager.start({ model: "ignored" })]);
    // A command sent during start-up is rejected, not queued.
    await expect(manager.sendCommand({ type: "abort" })).rejects.toThrow("Oru process is not running");
    const [first, second] = await starts;
    // By the time this reply arrives, anything the start-up might have published would have been
    // seen, so the empty list of events below means something.
    await manager.sendCommand({ type: "get_state" });

    expect(first).toEqual({ status: "running", pid: engine.processes()[0]!.pid, error: null, engine: kind });
    expect(second).toEqual(first);
    expect(engine.processes().map(({ argv }) => argv)).toEqual([["--mode", "rpc"]]);
    expect(engine.received("negotiate_protocol")).toHaveLength(kind === "quon" ? 1 : 0);
    expect(notices).toEqual(["starting", "running"]);
    expect(events).toEqual([]);
  });

  it("tries once more after a crash, and then tells once what both attempts wrote", async () => {
    // `crash` is the number of processes that die at their start: with 1 the second attempt
    // succeeds, with 2 both fail.
    configureEngine({ script: { start: { crash: 1 } } });
    expect((await newManager().manager.start()).status).toBe("running");

    configureEngine({ script: { start: { crash: 2, stderr: "no key" } } });
    const { manager, notices } = newManager();
    const { error, pid } = await manager.start();
    // Both processes wrote "no key", but it is told once. The notices don't betray the second
    // attempt either.
    expect(error).toBe("no key\nOru exited with code 1 before becoming ready.");
    expect(pid).toBeNull();
    expect(notices).toEqual(["starting", "error"]);
  });

  it("announces a slow engine and gives up on a silent one without a second try", async () => {
    configureEngine({ script: { start: { never: true } } });
    // The notice is due after 50 ms and the start fails after 500 ms, which the message gives as
    // 0.5s. A second try would only double the wait.
    const { manager, notices } = newManager({ waitingNoticeMs: 50, readyMs: 500 });
    expect((await manager.start()).error).toMatch(/^Oru produced no output within 0.5s/);
    expect(notices).toEqual(["starting", "waiting-on-engine", "error"]);
  });

  it("explains a missing folder, a missing engine and one that can't be run", async () => {
    const engine = configureEngine();
    const { manager } = newManager();
    // The same manager is used for all three failures, so each also shows that a failed start
    // doesn't block the next.
    expect((await manager.start({ cwd: "/no/such" })).error).toMatch(/is not a directory:\n {2}\/no\/such$/);
    setOruExecutableOverride("/no/quon", "quon");
    const { error } = await manager.start();
    expect(error).toContain("does not exist:\n  /no/quon");
    const notExecutable = join(tempDir(), "oru");
    // The file exists but is created without the right to execute, so the lookup accepts it and
    // only the spawn fails.
    writeFileSync(notExecutable, "");
    setOruExecutableOverride(notExecutable, "oru");
    expect((await manager.start()).error).toMatch(/^Spawn error: .*EACCES/);
    expect(engine.processes()).toEqual([]);
  });

  it("looks anew after a failed start: for an engine installed meanwhile, and for one that has moved", async () => {
    const engine = configureEngine({ kinds: [] });
    // Drops the path that `configureEngine` has set, so that the manager has to search.
    setOruExecutableOverride(null, "quon");
    const { manager } = newManager();
    expect((await manager.start()).error).toMatch(/^Oru binary not found/);
    const bin = join(process.env.HOME!, ".local", "bin");
    const installed = join(bin, "quon");
    // Installed after the failed lookup: the next start succeeds only if that failure wasn't
    // remembered.
    symlinkSync(entryPoint("quon"), installed);
    expect(await manager.start()).toMatchObject({ status: "running", engine: "quon" });
    await manager.stopAndWait();

    const moved = join(process.env.HOME!, ".bun", "bin");
    mkdirSync(moved, { recursive: true });
    // The place found earlier is still remembered, so the first start after the move fails with
    // ENOENT. That failure discards it, and the start after it finds the new place.
    renameSync(installed, join(moved, "quon"));
    expect((await manager.start()).error).toMatch(/^Spawn error: .*ENOENT/);
    expect((await manager.start()).status).toBe("running");
    expect(engine.processes()).toHaveLength(2);
  });

  it("begins anew right after a stop, with the new options", async () => {
    // The hold keeps the first start from finishing until it is released below.
    const engine = configureEngine({ script: { start: { hold: "ready" } } });
    const { manager } = newManager();
    const first = manager.start({ model: "old" });
    // Waits for the process to exist, so the stop interrupts a live start and not one that is
    // still searching.
    await expect.poll(() => engine.processes()).toHaveLength(1);
    manager.stop();
    const second = manager.start({ model: "new" });
    // The interrupted start resolves as "stopped". It neither fails nor takes on the result of the
    // second one.
    expect(await first).toMatchObject({ status: "stopped", pid: null });
    engine.release("ready");
    expect((await second).pid).toBe(engine.processes()[1]!.pid);
    expect(engine.processes()[1]!.argv).toContain("new");
  });

  it("layers the environment file under the host's variables and those of the start", async () => {
    const engine = configureEngine();
    mkdirSync(join(process.env.HOME!, ".oru"), { recursive: true });
    writeFileSync(join(process.env.HOME!, ".oru/.env"), '# keys\nORU_A="file"\nORU_B=file\nORU_C=file\n');
    // An empty variable of the host still counts as set, so it wins over the file. ORU_A comes
    // from the file alone, and ORU_C from the start, which wins over both.
    vi.stubEnv("ORU_B", "");
    onTestFinished(() => void vi.unstubAllEnvs());
    await newManager().manager.start({ env: { ORU_C: "start" } });
    expect(engine.processes()[0]!.env).toMatchObject({ ORU_A: "file", ORU_B: "", ORU_C: "start" });
  });
});

describe("a running engine", () => {
  it("has its deltas stamped, each kind by itself and each message from zero", async () => {
    configureEngine({
      script: { turns: [{ steps: [{ say: "🙂ab", chunk: 100 }, { think: "hm" }, { say: "c" }] }] },
    });
    const { manager, events, turn } = newManager();
    await manager.start();
    await turn();
    // A second turn shows that the offsets start again at zero and don't run on.
    await turn();
    const offsets = events.flatMap((event) => {
      const update = event.type === "message_update" ? event.assistantMessageEvent : undefined;
      return update && "offset" in update ? [update.offset] : [];
    });
    expect(offsets).toEqual([0, 0, 4, 0, 0, 4]);
  });

  it("survives lines that are no frames, and frames that pose as notices", async () => {
    // A first piece whose second never comes. The frame that follows it, of type "x", breaks the
    // sequence and is reported as unparsed, after which frames are read normally again.
    const piece = { type: "rpc_chunk", chunkId: "c", index: 0, count: 2, byteLength: 9, data: "QQ==" };
    const lines = [
      "null",
      "{oops",
      JSON.stringify(piece),
      '{"type":"x"}',
      '{"type":"exit"}',
      '{"type":{"toString":1}}',
    ];
    configureEngine({ script: { turns: [{ steps: lines.map((raw) => ({ raw })) }] } });
    const { manager, notices, turn } = newManager();
    await manager.start();
    await turn();
    // The frame of type "exit" must not pass for the manager's own exit notice, and the one whose
    // type is an object must not bring the manager down. Neither leaves a trace here.
    expect(notices.slice(2)).toEqual(["unparsed null", "unparsed {oops", 'unparsed {"type":"x"}']);
  });

  it("drops a line that is nested too deeply to pass on, and no other", async () => {
    const deep = `{"type":"deep","in":${"[".repeat(20_000)}${"]".repeat(20_000)}}`;
    // Both lines are written together, so an error over the first could easily cost the second.
    configureEngine({ script: { turns: [{ steps: [{ raw: `${deep}\n{"type":"behind"}` }] }] } });
    const { manager, turn } = newManager();
    const passedOn: string[] = [];
    // Encoding happens inside the listener, as it would on the way to the page, and this is where
    // deep nesting would do its harm.
    manager.on("event", (event) => passedOn.push(encodeValue(event).json));
    await manager.start();
    await turn();
    expect(passedOn).toContain('{"type":"behind"}');
  });

  it("delivers a reply that came in pieces", async () => {
    // A million characters of three bytes each make 3 MB, far too long for a single piece.
    const data = { text: "好".repeat(1_000_000) };
    configureEngine({ kind: "quon", script: { replies: { compact: { data } } } });
    const { manager } = newManager();
    await manager.start();
    // Comparing to a boolean keeps a failure from printing megabytes of text.
    expect((await manager.sendCommand({ type: "compact" })).data?.text === data.text).toBe(true);
  });

  it("bounds the waiting requests, times them out, and publishes a late answer", async () => {
    const engine = configureEngine({ script: { replies: { compact: { hold: "late" } } } });
    const { manager, events } = newManager();
    await manager.start();
    // Faked only after the start, and only the two timer functions, so the process and its pipes
    // go on working in real time.
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
    // One more than the 64 requests that may wait at once. Errors are caught and kept as values,
    // so none counts as unhandled before it is looked at.
    const failures = Array.from({ length: 65 }, () =>
      manager.sendCommand({ type: "compact" }).catch((error) => error),
    );
    vi.advanceTimersByTime(30_000);
    vi.useRealTimers();

    expect(await failures[0]).toBeInstanceOf(RpcTimeoutError);
    expect(await failures[0]).toMatchObject({ message: "Command compact timed out after 30000ms" });
    expect(await failures[64]).toMatchObject({ message: "Too many pending responses" });
    engine.release("late");
    // The 64 answers arrive when nobody waits for them any more and are published as events. The
    // 65th request was never sent and gets none.
    await expect.poll(() => events.filter(({ type }) => type === "response")).toHaveLength(64);
    expect((await manager.sendCommand({ type: "get_state" })).id).toBe("req-66");
  });

  it("fails what waits when it exits by itself", async () => {
    configureEngine({
      script: { bash: { hold: "never" }, turns: [{ steps: [{ say: "bye" }, { exit: 3 }] }] },
    });
    const { manager, notices } = newManager();
    await manager.start();
    // Left unanswered on purpose, so it is still waiting when the turn ends the process.
    const waiting = manager.sendCommand({ type: "bash", command: "sleep" });
    await manager.sendCommand({ type: "prompt", message: "hi" });
    await expect(waiting).rejects.toThrow("Oru process exited");
    // An exit after a successful start is told as "stopped" with its code, even one that isn't
    // zero, and not as an error. The status comes before the exit.
    expect(notices.slice(2)).toEqual(["stopped", "exit 3"]);
    // The "bye" that had been streamed is gone along with the process.
    expect(manager.getStreamingText().content).toBe("");
  });

  it("is stopped with its subagents even when it ignores the request", async () => {
    const engine = configureEngine({
      script: { start: { ignoreTerm: true, helper: true }, bash: { hold: "never" } },
    });
    const { manager, notices } = newManager();
    const { pid } = await manager.start();
    // The expectation is attached before the stop, so the rejection is already handled when it
    // comes. It says "killed" here, unlike the "exited" of a process that ends by itself.
    const waiting = expect(manager.sendCommand({ type: "bash", command: "sleep" })).rejects.toThrow(
      "Oru process killed",
    );
    await manager.stopAndWait(30_000);
    await waiting;
    // Signal 0 delivers nothing and only tells whether the process still exists.
    expect(sendSignal(pid!, 0)).toBe(false);
    // The polite signal was sent and ignored, so it took a harder one to end the process.
    expect(engine.processes()[0]!.signals).toContain("SIGTERM");
    // The helper is a child of the engine and not of this process, so its end is polled for, and
    // `isRunning` counts a zombie as ended.
    await expect.poll(() => isRunning(engine.processes()[0]!.children[0]!)).toBe(false);
    // A stop that was asked for gives no exit notice.
    expect(notices.slice(2)).toEqual(["stopped"]);
  });
});

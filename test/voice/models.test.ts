/*
 * Tests voice models from download to removal, plus the GPU restart check and the oru-voice
 * scheme. The tests that need a host call start, which sets up a fresh home and a local speech hub
 * and then boots the host; they drive the voice bridge and compare its answers with the files in
 * the store folder. They steer failures through the hub, by swapping its listing or by taking over
 * the response for one file. The scheme tests call the request handler directly on a folder filled
 * beforehand.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, symlinkSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { applyVoiceGpuSwitches, voiceGpuRestartRequired } from "@main/voice/voice-gpu";
import { downloadVoiceModel } from "@main/voice/voice-model-download";
import { handleVoiceProtocolRequest } from "@main/voice/voice-protocol";
import type { VoiceProgressEvent } from "@shared/voice/voice-status";
import { ENCODER_FILE, startSpeechHub } from "@test/stand-ins/speech/hub";
import { startHost } from "@test/support/host";
import { freshHome, tempDir } from "@test/support/sandbox";
import { describe, expect, test } from "vitest";

const TINY = { modelId: "moonshine-tiny", precision: "int8" } as const;
/**
 * The order matters: progress events are expected in exactly this sequence, and slice(0, 3) below
 * stands for the files fetched before the encoder, which is fourth.
 */
const TINY_FILES = [
  "config.json",
  "generation_config.json",
  "onnx/decoder_model_merged_quantized.onnx",
  ENCODER_FILE,
  "preprocessor_config.json",
  "tokenizer.json",
  "tokenizer_config.json",
];

async function start() {
  // The home and the hub's variables are put in place before startHost, so that nothing the host
  // reads while starting can come from the real environment.
  const store = join(freshHome().dataDir, "speech-models");
  const hub = await startSpeechHub();
  Object.assign(process.env, hub.env);
  const { bridge, invoke } = await startHost();
  const events: VoiceProgressEvent[] = [];
  // Subscribed before any install, so the list holds a test's progress from its first event and
  // can be compared as a whole.
  bridge.voice.onProgress((event) => events.push(event));
  // A recursive listing also returns the onnx folder itself, so that entry is dropped and files
  // remain. Sorting makes the result independent of the order in which the file system lists them.
  const filesOf = (id: string) =>
    readdirSync(join(store, id), { recursive: true, encoding: "utf8" })
      .filter((name) => name !== "onnx")
      .sort();
  const installed = async () =>
    (await bridge.voice.status()).installed.map(({ id, precision }) => `${id}:${precision}`);
  return { voice: bridge.voice, invoke, hub, store, events, filesOf, installed };
}

function put(path: string, content: string) {
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, content);
}

describe("installing", () => {
  test("fetches the files of one version, reports each twice, and selects nothing", async () => {
    const { voice, hub, store, events, filesOf } = await start();
    const status = await voice.install(TINY);

    expect(status).toMatchObject({
      selectedModel: null,
      installed: [{ id: "moonshine-tiny", files: TINY_FILES }],
    });
    // The manifest lies in the folder but is absent from the files the status reports, so it is
    // added here by hand.
    expect(filesOf("moonshine-tiny")).toEqual([...TINY_FILES, "manifest.json"].sort());
    const repository = hub.repositories["moonshine-tiny"];
    expect(readFileSync(join(store, "moonshine-tiny", ENCODER_FILE))).toEqual(repository[ENCODER_FILE]);
    // A file is reported once with the count before it and once with the count after it:
    // config.json gives 0 and 1, generation_config.json gives 1 and 2. Seven files make 14 events,
    // followed by a done event whose count and file name are reset.
    expect(
      events.map(({ phase, progress }) => [phase, progress.completedFiles, progress.currentFile]),
    ).toEqual([
      ...TINY_FILES.flatMap((file, index) => [index, index + 1].map((done) => ["downloading", done, file])),
      ["done", 0, ""],
    ]);
    // The done event resets its progress, so the byte total is read from the event before it, the
    // second report of the last file.
    const size = TINY_FILES.reduce((sum, file) => sum + Buffer.byteLength(repository[file]!), 0);
    expect(events.at(-2)?.progress.receivedBytes).toBe(size);
  });

  test("the other version replaces the folder", async () => {
    const { voice, filesOf, installed } = await start();
    await voice.install({ modelId: "parakeet-v2", precision: "int8" });
    // The same model id at another precision must leave none of the int8 files behind; the exact
    // listing below would show a leftover.
    await voice.install({ modelId: "parakeet-v2", precision: "fp16" });
    expect(await installed()).toEqual(["parakeet-v2:fp16"]);
    expect(filesOf("parakeet-v2").join(" ")).toBe(
      "config.json decoder_joint-model.fp16.onnx encoder-model.fp16.onnx manifest.json nemo128.onnx vocab.txt",
    );
  });

  test("a hostile listing writes nothing outside the folder, and brings no manifest of its own", async () => {
    const { voice, hub, store } = await start();
    // The first four names point outside the model's folder by parent steps, a drive prefix or a
    // root, and the fifth would clash with the manifest the installer writes itself. The last is
    // odd but valid and must survive. Its space, # and ? have a meaning in URLs, so it arrives
    // only if the request encodes them.
    const names = [
      "..\\..\\settings.json",
      "../up.json",
      "C:x.json",
      "/root.json",
      "manifest.json",
      "a b#?.txt",
    ];
    // Each file's content is its own name, so reading the text back proves that the right file was
    // fetched.
    hub.repositories["moonshine-tiny"] = Object.fromEntries(names.map((name) => [name, name]));
    expect((await voice.install(TINY)).installed[0]?.files).toEqual(["a b#?.txt"]);
    expect(readFileSync(join(store, "moonshine-tiny", "a b#?.txt"), "utf8")).toBe("a b#?.txt");
  });

  test("an empty listing or a hub out of reach leaves the installed model alone", async () => {
    const { voice, hub, installed } = await start();
    await voice.install(TINY);
    // Nothing matches an empty listing, so the install has to fail before it touches the copy
    // installed above.
    hub.repositories["moonshine-tiny"] = {};
    await expect(voice.install(TINY)).rejects.toThrow("No files matched moonshine-tiny at precision int8");
    // The address is changed while the host runs, and the differing messages show that it is
    // looked up again for an install. Here the hub still answers, but with a 404.
    process.env.ORU_DESKTOP_SPEECH_HUB_URL += "/elsewhere";
    await expect(voice.install(TINY)).rejects.toThrow(
      "Failed to list onnx-community/moonshine-tiny-ONNX: HTTP 404",
    );
    // A port on which nothing is expected to listen gives a failed connection instead of an HTTP
    // status, hence the other message.
    process.env.ORU_DESKTOP_SPEECH_HUB_URL = "http://127.0.0.1:1";
    await expect(voice.install(TINY)).rejects.toThrow(
      "Could not download onnx-community/moonshine-tiny-ONNX (",
    );
    expect(await installed()).toEqual(["moonshine-tiny:int8"]);
  });

  test("a file that is missing or breaks off leaves the earlier files and no installed model", async () => {
    const { voice, hub, events, filesOf, installed } = await start();
    // Not awaited, because the promise settles only when the encoder is requested, and the install
    // that requests it starts on the next line.
    void hub.takeOver(ENCODER_FILE).then((response) => response.writeHead(404).end());
    await expect(voice.install(TINY)).rejects.toThrow(`Failed to download ${ENCODER_FILE}: HTTP 404`);

    // This time the response is cut off instead of refused, so there is no status to report and
    // the error is the one for a broken connection.
    void hub.stall(ENCODER_FILE).then((response) => response.destroy());
    await expect(voice.install(TINY)).rejects.toThrow(`Could not download ${ENCODER_FILE} (`);
    expect(events.at(-1)).toMatchObject({
      phase: "error",
      error: expect.stringContaining("Could not download"),
    });
    // The three files before the encoder stay, with no partial file beside them. Without a
    // manifest they don't count as an installed model.
    expect(filesOf("moonshine-tiny")).toEqual(TINY_FILES.slice(0, 3));
    expect(await installed()).toEqual([]);
  });

  // Writes to /dev/full fail as on a full disk. The device doesn't exist on every platform, so the
  // test runs only where it is found.
  test.runIf(existsSync("/dev/full"))(
    "a file that fills the disk says so, and gives the room back",
    async () => {
      const { voice, hub, store, events, filesOf } = await start();
      void hub.takeOver(ENCODER_FILE).then((response) => {
        // The link is made once the encoder is requested, when earlier downloads have already
        // created the onnx folder, and before the body is sent. The bytes meant for the partial
        // file then go to the full device.
        symlinkSync("/dev/full", join(store, "moonshine-tiny", `${ENCODER_FILE}.part`));
        response.end("weights");
      });
      await expect(voice.install(TINY)).rejects.toThrow("The disk is full");
      expect(events.at(-1)?.error).toContain("The disk is full");
      // An exact listing, so it also proves that the .part link was removed.
      expect(filesOf("moonshine-tiny")).toEqual(TINY_FILES.slice(0, 3));
    },
  );

  test("a stalled download is ended by a cancel, by removing its model, and by a newer install", async () => {
    const { voice, hub, store, filesOf, installed } = await start();
    // Starts an install, waits until it hangs on the encoder, then runs the action that should end
    // it. The rejection is expected from the moment the install starts; attached later, it could
    // surface as an unhandled rejection. Action and failure are awaited together because they
    // settle in no fixed order.
    async function interrupt(action: () => Promise<unknown>) {
      const stalled = hub.stall(ENCODER_FILE);
      const failure = expect(voice.install(TINY)).rejects.toThrow("aborted");
      await stalled;
      await Promise.all([action(), failure]);
    }
    await interrupt(voice.cancel);
    expect(await installed()).toEqual([]);
    // Unlike a cancel, a removal takes away the files already downloaded too, so the whole folder
    // must be gone.
    await interrupt(() => voice.remove("moonshine-tiny"));
    expect(existsSync(join(store, "moonshine-tiny"))).toBe(false);
    // The newer install aborts the older one and still completes itself, leaving none of the
    // quantized files fetched before it.
    await interrupt(() => voice.install({ ...TINY, precision: "fp16" }));
    expect(await installed()).toEqual(["moonshine-tiny:fp16"]);
    expect(filesOf("moonshine-tiny").join()).not.toContain("quantized");
  });

  test("a cancel after the last file still comes before the manifest", async () => {
    const { voice, installed } = await start();
    const cancellation = new AbortController();
    // The download is called directly so that the abort runs inside the progress callback. The
    // counts are equal first in the second report of the last file, which leaves just the manifest
    // to write; the model must still not appear as installed.
    const download = downloadVoiceModel((await voice.status()).catalog[0]!, "int8", {
      signal: cancellation.signal,
      onProgress: ({ completedFiles, totalFiles }) => completedFiles === totalFiles && cancellation.abort(),
    });
    await expect(download).rejects.toThrow("aborted");
    expect(await installed()).toEqual([]);
  });
});

test("removing the selected model clears the selection, removing another doesn't", async () => {
  const { voice } = await start();
  await voice.install(TINY);
  // Only int8 is installed, yet fp16 can be selected: the choice of precision isn't tied to what
  // is on disk.
  await voice.select({ ...TINY, precision: "fp16" });
  expect(await voice.remove("whisper-base")).toMatchObject({ selectedModel: "moonshine-tiny" });
  // Clearing the selection keeps the chosen precision, which stays fp16 until a later select
  // changes it.
  expect(await voice.remove("moonshine-tiny")).toMatchObject({
    selectedModel: null,
    selectedPrecision: "fp16",
    installed: [],
  });
  expect(await voice.select({ modelId: null, precision: "int8" })).toMatchObject({
    selectedPrecision: "int8",
  });
});

test("only a manifest with an id and a list of files makes a model installed", async () => {
  const { store, installed } = await start();
  // Of these, b lacks the file list, c has a number for its id and d isn't valid JSON. Only a
  // qualifies, and as it names no precision it is listed as int8.
  const manifests = { a: '{"id":"a","files":[]}', b: '{"id":"b"}', c: '{"id":3,"files":[]}', d: "{" };
  for (const [id, content] of Object.entries(manifests)) put(join(store, id, "manifest.json"), content);
  // A plain file among the model folders must not make the listing fail.
  put(join(store, "stray-file"), "");
  expect(await installed()).toEqual(["a:int8"]);
});

test("bad requests are refused in plain words", async () => {
  const { invoke } = await start();
  // The cases also fix the order of checks. A request with a bad precision and no modelId is told
  // about the modelId, and an unknown model without a precision is told about the precision before
  // the catalogue is consulted.
  const refusals = [
    ["voice:install", null, "install request must be an object"],
    ["voice:install", { precision: "x" }, "modelId must be a string"],
    ["voice:install", { modelId: "x" }, "precision must be int8 or fp16"],
    ["voice:install", { ...TINY, modelId: "x" }, "Unknown voice model: x"],
    ["voice:remove", "..", "Unknown voice model: .."],
    ["voice:select", { modelId: 1 }, "modelId must be a string or null"],
    ["voice:select", { ...TINY, modelId: "x" }, "Unknown voice model: x"],
  ] as const;
  for (const [channel, argument, message] of refusals)
    await expect(invoke(channel, [argument])).rejects.toThrow(message);
});

test("a restart is needed only while the device asks for other switches than the run has", () => {
  // The check takes no earlier state as an argument, so it relies on what the latest call of
  // applyVoiceGpuSwitches left behind; the order of calls matters. On Linux, auto and gpu ask for
  // the same switches while cpu differs.
  applyVoiceGpuSwitches({ appendSwitch() {} }, "linux", "auto");
  expect([voiceGpuRestartRequired("linux", "cpu"), voiceGpuRestartRequired("linux", "gpu")]).toEqual([
    true,
    false,
  ]);
  // Replaces the Linux state. On macOS even a change to cpu needs no restart.
  applyVoiceGpuSwitches({ appendSwitch() {} }, "darwin", "auto");
  expect(voiceGpuRestartRequired("darwin", "cpu")).toBe(false);
});

describe("the scheme", () => {
  const dataDir = tempDir();
  const store = join(dataDir, "store");
  // Placed beside the store, so a URL that climbed one folder up would find a real file, and a 404
  // below can't be due to its absence.
  put(join(dataDir, "secret.json"), "secret");
  for (const file of ["config.json", "onnx/a b.onnx", "X.WASM"]) put(join(store, "m", file), "content");

  // Covers a percent-encoded space, the fallback type for an extension without one of its own, and
  // an extension in capitals. The content is seven bytes long, hence the expected length.
  test.each([
    ["config.json", "application/json"],
    ["onnx/a%20b.onnx", "application/octet-stream"],
    ["X.WASM", "application/wasm"],
  ])("serves %s", async (path, type) => {
    const response = await handleVoiceProtocolRequest(`oru-voice://model/m/${path}`, store);
    expect(Object.fromEntries(response.headers)).toMatchObject({
      "content-type": type,
      "content-length": "7",
    });
    expect(await response.text()).toBe("content");
  });

  // Climbing is tried in plain, percent-encoded and backslash form, and even a path that would
  // lead back to a served file is refused. The rest are a wrong host, a wrong scheme, a missing
  // file name, a broken escape and a null byte. All get the same 404, and the broken escape must
  // not make the handler throw.
  test.each([
    "oru-voice://model/../secret.json",
    "oru-voice://model/%2e%2e/secret.json",
    "oru-voice://model/m%2f..%2f..%2fsecret.json",
    "oru-voice://model/m\\..\\..\\secret.json",
    "oru-voice://model/m/../m/config.json",
    "oru-voice://other/m/config.json",
    "https://model/m/config.json",
    "oru-voice://model/",
    "oru-voice://model/m",
    "oru-voice://model/m/%E0%A4",
    "oru-voice://model/m/%00",
  ])("refuses %s", async (url) => {
    const response = await handleVoiceProtocolRequest(url, store);
    expect([response.status, await response.text()]).toEqual([404, "Not found"]);
  });
});

/*
 * Settings go through `speechConfig` into `CopilotSpeech`, and a scripted HTTP service at the
 * other end records each request and answers as the test tells it. So the tests see both what the
 * client sends and what it makes of a reply: trimmed text on success, one fixed error for the
 * failures tried here. The later tests need no service; they look at which addresses, keys and
 * recordings are accepted at all.
 */
import type { ServerResponse } from "node:http";
import { CopilotSpeech, speechConfig } from "@main/assistant/copilot-speech";
import { type CopilotAudio, validCopilotAudio } from "@shared/assistant/copilot-audio";
import { says, startTranscriptionService } from "@test/stand-ins/speech/transcription-service";
import { expect, test, vi } from "vitest";

const recording = (fields: Partial<CopilotAudio> = {}): CopilotAudio => ({
  requestId: "question",
  bytes: Uint8Array.of(1, 2, 3),
  mimeType: "audio/ogg;codecs=opus",
  ...fields,
});

test("a recording goes to the user's own service, and the public key goes nowhere", async () => {
  const { heard, origin } = await startTranscriptionService(says("\n Open the plan. "));
  // Both keys are set, so the bearer header shows which one wins. The address ends in a slash, yet
  // the request must arrive at `/v1/audio/transcriptions` without a doubled one.
  const speech = new CopilotSpeech(
    speechConfig({
      WHISPER_SERVER_URL: `${origin}/`,
      ORU_DESKTOP_STT_API_KEY: "own",
      OPENAI_API_KEY: "public",
    }),
  );
  expect(speech.provider).toBe("selfhost");
  expect(await speech.transcribe(recording())).toEqual({ text: "Open the plan." });
  const [{ request, form }] = heard as [(typeof heard)[0]];
  expect([request.method, request.url]).toEqual(["POST", "/v1/audio/transcriptions"]);
  expect(request.headers.authorization).toBe("Bearer own");
  expect(form.get("model")).toBe("whisper-1");
  const file = form.get("file") as File;
  expect([file.name, file.type]).toEqual(["command.ogg", "audio/ogg;codecs=opus"]);
  expect(new Uint8Array(await file.arrayBuffer())).toEqual(Uint8Array.of(1, 2, 3));
});

test("whatever goes wrong sounds the same, and no redirect is followed", async () => {
  const elsewhere = await startTranscriptionService(says("stolen"));
  const answers: Record<string, (response: ServerResponse) => void> = {
    // A 307 asks the client to repeat the same method and body at the new address, so following it
    // would show up in `elsewhere.heard`.
    redirect: (response) => response.writeHead(307, { location: `${elsewhere.origin}/` }).end(),
    // The body holds a usable `text`, so the status has to decide before the body does.
    refusal: (response) => response.writeHead(401).end('{"text":"your key is …"}'),
    "an endless reply": (response) => response.end(JSON.stringify({ text: "", more: "x".repeat(64_000) })),
    "a long text": says("x".repeat(8_001)),
    "no text": says(undefined),
    "no JSON": (response) => response.end("hello"),
    nothing: (response) => response.writeHead(204).end(),
  };
  for (const [name, answer] of Object.entries(answers)) {
    const { origin } = await startTranscriptionService(answer);
    const speech = new CopilotSpeech(speechConfig({ ORU_DESKTOP_STT_URL: `${origin}/` }));
    // The anchors rule out any detail added to the message, such as the status or the service's
    // own words.
    await expect(speech.transcribe(recording()), name).rejects.toThrow(/^Speech unavailable$/);
  }
  expect(elsewhere.heard).toEqual([]);
  await expect(new CopilotSpeech(null).transcribe(recording())).rejects.toThrow("Speech unavailable");
});

test("a new recording replaces the running one, and only the running one can be cancelled", async () => {
  const waiting: ServerResponse[] = [];
  // Responses are held open, so a request stays running until the test answers it or the client
  // drops it.
  const { origin } = await startTranscriptionService((response) => void waiting.push(response));
  const speech = new CopilotSpeech(speechConfig({ ORU_DESKTOP_STT_URL: origin }));
  const first = speech.transcribe(recording({ requestId: "first" }));
  const second = speech.transcribe(recording({ requestId: "second" }));
  await expect(first).rejects.toThrow("Speech unavailable");
  // This id is no longer the running one; if the cancel took effect anyway, `second` would reject
  // below.
  speech.cancel("first");
  await vi.waitFor(() => expect(waiting.length).toBeGreaterThan(0));
  // The replaced request may have reached the service too, so the newest response is the one to
  // answer.
  says("heard")(waiting.at(-1)!);
  expect(await second).toEqual({ text: "heard" });

  const third = speech.transcribe(recording({ requestId: "third" }));
  speech.cancel("third");
  await expect(third).rejects.toThrow("Speech unavailable");
});

test.each([
  ["http://voice.example/v1", undefined, "http://voice.example/v1"],
  ["http://voice.example/v1", "key", "Speech credentials require HTTPS"],
  ["http://[::1]:9/v1", "key", "http://[::1]:9/v1"],
  ["https://voice.example", "key", "https://voice.example/"],
  ["https://me@voice.example/", undefined, "Invalid speech endpoint"],
  ["https://voice.example/?to=x", undefined, "Invalid speech endpoint"],
  ["https://voice.example/#x", undefined, "Invalid speech endpoint"],
  ["file:///etc/passwd", undefined, "Invalid speech endpoint"],
  ["voice", undefined, "Invalid speech endpoint"],
])("the address %s with the key %s gives %s", (address, key, expected) => {
  const configure = () => speechConfig({ ORU_DESKTOP_STT_URL: address, ORU_DESKTOP_STT_API_KEY: key })?.url;
  if (expected.includes("://")) expect(configure()).toBe(expected);
  else expect(configure).toThrow(expected);
});

test("the public service needs its key; without any, speech is not connected", () => {
  expect(speechConfig({ OPENAI_API_KEY: "k" })).toMatchObject({
    provider: "openai",
    model: "gpt-transcribe",
  });
  expect(speechConfig({})).toBeNull();
  expect(new CopilotSpeech(null).provider).toBe("unconfigured");
});

test("a recording is bounded and of a known kind", () => {
  expect(validCopilotAudio(recording({ bytes: new Uint8Array(2_000_000) }))).toBe(true);
  // Each entry spoils one field: no bytes, one byte past the limit of 2,000,000, a plain array, a
  // type without its codec, an id with a space.
  for (const wrong of [
    { bytes: new Uint8Array() },
    { bytes: new Uint8Array(2_000_001) },
    { bytes: [1, 2, 3] },
    { mimeType: "audio/ogg" },
    { requestId: "a b" },
  ])
    expect(validCopilotAudio({ ...recording(), ...wrong })).toBe(false);
});

/*
 * Checks the models configuration from two sides. One reads and writes an engine's file through
 * the bridge of a started host, with files placed in the agent folder under the home. The other
 * calls the shared functions directly: configToRows makes editor rows of a loaded configuration,
 * rowsToConfig turns them back, and mergeModelsConfig lays the result over what was loaded, so
 * that settings the editor doesn't know survive.
 */
import { lstatSync, mkdirSync, readFileSync, symlinkSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { AgentEngineKind } from "@shared/engine/engine-kind";
import {
  type ModelsConfig,
  mergeModelsConfig,
  modelDisplayName,
  normalizeModelsConfigForOru,
  validateModelsConfig,
  withImageInput,
} from "@shared/models/models-config";
import { configToRows, rowsToConfig } from "@shared/models/provider-rows";
import { startEngineHost } from "@test/engine/engine-host";
import { tempDir } from "@test/support/sandbox";
import { describe, expect, it } from "vitest";

describe("the models file", () => {
  async function hostWith(kind: AgentEngineKind, files: Record<string, string>) {
    const { bridge } = await startEngineHost({ kind });
    const dir = join(process.env.HOME!, `.${kind}/agent`);
    mkdirSync(dir, { recursive: true });
    // The files arrive after the host has started, so a read has to look at the disk when it is
    // called.
    for (const [name, text] of Object.entries(files)) writeFileSync(join(dir, name), text);
    return { models: bridge.models, dir };
  }

  // The YAML file wins over models.json, whose empty text would be an error by itself, as a later
  // row shows. Providers without a value and a file of mere comments both read as an empty map,
  // but a list is refused.
  it.each<[AgentEngineKind, Record<string, string>, object]>([
    ["quon", {}, { config: { providers: {} }, location: { name: "models.yml" } }],
    ["quon", { "models.yaml": "providers:\nx: 1", "models.json": "" }, { config: { providers: {}, x: 1 } }],
    ["quon", { "models.yml": "# nothing" }, { config: { providers: {} } }],
    ["quon", { "models.yml": "a: [" }, { failure: { kind: "invalid-syntax", format: "yaml" }, raw: "a: [" }],
    ["quon", { "models.json": "" }, { error: expect.stringMatching(/^models.json is not valid JSON: /) }],
    ["oru", { "models.json": '{"providers":[]}' }, { failure: { kind: "missing-providers" } }],
  ])("of %s is read from %j", async (kind, files, expected) => {
    expect(await (await hostWith(kind, files)).models.read()).toMatchObject(expected);
  });

  it("is written for the named engine in its own format, also through a link", async () => {
    const { models, dir } = await hostWith("oru", {});
    const config = { providers: { b: { apiKey: "k" }, a: {} } };
    const kept = join(tempDir(), "dotfile.json");
    writeFileSync(kept, "{}");
    // Writing must go through to the link's target; putting a new file in place of the link would
    // cut it off from the file kept elsewhere.
    symlinkSync(kept, join(dir, "models.json"));
    // The engine named in the call decides on the file and its format, not the one the host was
    // started with: this host runs oru and still writes the YAML of quon.
    expect([await models.write(config, "oru"), await models.write(config, "quon")]).toEqual(
      Array(2).fill({ success: true }),
    );
    expect(readFileSync(kept, "utf8")).toBe(`${JSON.stringify(config, null, 2)}\n`);
    expect(lstatSync(join(dir, "models.json")).isSymbolicLink()).toBe(true);
    expect(readFileSync(join(dir, "../../.quon/agent/models.yml"), "utf8")).toBe(
      "providers:\n  b:\n    apiKey: k\n  a: {}\n",
    );
    // Bad arguments are answered with a result instead of a rejected promise. The casts get past
    // the types, which would not allow such calls.
    expect(await models.write({} as never, "oru")).toEqual({
      success: false,
      error: "Invalid models config",
    });
    expect(await models.write(config, undefined as never)).toEqual({
      success: false,
      error: "Invalid models engine",
    });
  });

  it.runIf(process.platform === "linux")("is named when it is protected", async () => {
    const { models, dir } = await hostWith("oru", {});
    // Not even root may add a file there.
    symlinkSync("/sys/kernel/notes", join(dir, "models.json"));
    // The error gives the path behind the link, since that is the file that can't be written.
    expect(await models.write({ providers: {} }, "oru")).toEqual({
      success: false,
      error: expect.stringContaining('"/sys/kernel/notes" is protected.'),
    });
  });
});

describe("an edited configuration", () => {
  it("is checked in order", () => {
    // Ids are compared without the spaces around them, so " x " repeats "x". Messages follow the
    // order of the models, and for one model the duplicate comes before its fields.
    const models = [{ id: "x" }, { id: " x ", maxTokens: "1" }, { contextWindow: null }];
    expect(
      validateModelsConfig({ providers: { a: { models }, " ": {} } } as unknown as ModelsConfig),
    ).toEqual([
      'Provider "a": duplicate model id "x"',
      'Provider "a", model "x": maxTokens must be a finite number',
      'Provider "a": a model is missing an id',
      "Provider key must not be empty",
    ]);
  });

  it("keeps what the editor doesn't know, and loses what it cleared or deleted", () => {
    const loaded = {
      top: 1,
      providers: { a: { apiKey: "k", models: [{ id: "x", cost: 2, maxTokens: 5 }] }, gone: {} },
    };
    // Leaving something out means different things here: a missing apiKey or cost is kept, a
    // missing provider is deleted, and a maxTokens that is present but undefined is cleared.
    // Models are matched by id, so x keeps its cost although it moved to second place.
    const edited = { providers: { a: { models: [{ id: "new" }, { id: "x", maxTokens: undefined }] } } };
    expect(mergeModelsConfig(loaded, edited)).toStrictEqual({
      top: 1,
      providers: { a: { apiKey: "k", models: [{ id: "new" }, { id: "x", cost: 2 }] } },
    });
  });

  it("takes what the editor doesn't show along with a provider that gets another key", () => {
    const [office, home] = [{ headers: { team: "harbour" }, models: [] }, { models: [] }];
    const loaded = { providers: { office, home } };
    const keys = ["home", "office"];
    // Swaps the keys: the row of office becomes "home" and the other way round. Merging by key
    // alone would leave the headers at "office", with the wrong provider.
    const rows = configToRows(loaded).map((row, index) => ({ ...row, key: keys[index]! }));
    const saved = mergeModelsConfig(loaded, rowsToConfig(rows, loaded));
    expect(saved.providers).toStrictEqual({ home: office, office: home });
  });

  it("gives a model that takes over the id of a removed one nothing of it", () => {
    const [old, next] = [
      { id: "old", input: ["text", "image"] },
      { id: "next", cost: 2 },
    ];
    const loaded = { providers: { a: { models: [old, next] } } };
    // The model next is renamed to "old" while the real old one is removed. A merge that went by
    // id alone would hand it the input of the removed model.
    const rows = configToRows(loaded).map((row) => ({ ...row, models: [{ ...next, id: "old" }] }));
    const saved = mergeModelsConfig(loaded, rowsToConfig(rows, loaded));
    expect(saved.providers).toStrictEqual({ a: { models: [{ id: "old", cost: 2 }] } });
  });

  it("switches on reasoning effort for the Ollama cloud only", () => {
    const provider = {
      baseUrl: "https://ollama.com/v1/",
      api: "openai-completions",
      models: [{ id: "x", reasoning: true }],
    };
    expect(normalizeModelsConfigForOru({ providers: { provider } }).providers.provider?.compat).toEqual({
      supportsReasoningEffort: true,
    });
    // The same address with another api gets no compat setting. toBe asks for the very same
    // object, so a configuration that needs no change isn't copied.
    const other = { providers: { provider: { ...provider, api: "openai-responses" } } };
    expect(normalizeModelsConfigForOru(other)).toBe(other);
  });

  it("always takes text, and names models by their first real name", () => {
    // Text is in the result even when the given list lacks it, as ["image"] does; switching images
    // off turns that list into ["text"].
    expect([withImageInput(undefined, true), withImageInput(["image"], false)]).toEqual([
      ["text", "image"],
      ["text"],
    ]);
    const config = {
      providers: { a: { models: [{ id: "x", name: " " }] }, b: { models: [{ id: "x", name: "Ex" }] } },
    };
    // The blank name in a doesn't count, so the search goes on to "Ex" in b. An id that no
    // provider has stands for itself.
    expect([modelDisplayName("x", config), modelDisplayName("y", config)]).toEqual(["Ex", "y"]);
    const providers = { ...config.providers, c: { models: [{ id: "x", name: "Own" }] } };
    // Naming the provider puts its own name first, although b comes earlier and has one too.
    expect(modelDisplayName("x", { providers }, "c")).toBe("Own");
  });
});

import { rmSync } from "node:fs";
import { join } from "node:path";
import { workspaceTrustStore } from "@main/trust/workspace-trust";
import type { AgentEngineKind } from "@shared/engine/engine-kind";
import { startEngineHost } from "@test/engine/engine-host";
import { standInProgram } from "@test/support/programs";
import { tempDir } from "@test/support/sandbox";
import { setEnv } from "@test/support/stand-ins";
import { describe, expect, it, onTestFinished } from "vitest";
import { oruScope } from "../stand-ins/engine/packages/oru.js";
import { quonStore } from "../stand-ins/engine/packages/quon.js";
import { writeFile } from "../stand-ins/engine/packages/store.js";
import { startPackageSite } from "../stand-ins/package-site.js";

const old = (name: string) => ({ name, version: "1.0.0" });

/**
 * Offers every name at two versions: `latest`, which a caller may choose, and the pre-release
 * 3.0.0-rc.1 under `next`. A test that needs to know which registry answered starts further sites
 * with a different `latest`.
 */
async function startSite(latest = "2.0.0") {
  const names = ["plain", "tagged", "pinned", "ranged", "@acme/scoped", "listed"];
  const site = await startPackageSite(names.map((name) => ({ name, tags: { latest, next: "3.0.0-rc.1" } })));
  onTestFinished(site.close);
  return site;
}

async function start(kind: AgentEngineKind) {
  const site = await startSite();
  // Set before the host starts, so that nothing the host does at start-up can miss the site's
  // address.
  setEnv(site.env);
  const host = await startEngineHost({ kind });
  const { packages } = host.bridge;
  const home = process.env.HOME!;
  return {
    ...host,
    site,
    home,
    packages,
    global: oruScope(join(home, ".oru", "agent")),
    updates: async () =>
      (await packages.checkUpdates()).map((update) => `${update.source} ${update.latestVersion}`),
    // Reading the plugin list is itself an engine command for Quon. Leaving it out keeps these
    // expectations to commands that change something, however often the list is read in between.
    changes: () =>
      host.engine
        .oneShots()
        .map(({ argv }) => argv.join(" "))
        .filter((line) => line !== "plugin list --json"),
  };
}

it("says so when the project's folder is gone", async () => {
  const { packages, workspace } = await start("oru");
  // Removed after the host has started, so the install itself has to notice the missing folder and
  // answer with a result instead of throwing.
  rmSync(workspace.path, { recursive: true });
  expect(await packages.install("npm:plain")).toEqual({
    success: false,
    output: `Folder does not exist: ${workspace.path}`,
  });
});

describe("Oru", () => {
  it("lists the entries of both settings files", async () => {
    const { packages, home, workspace } = await start("oru");
    // The global list mixes the shapes an entry can take: a plain string, an object with `source`,
    // a git address and a bare number. The number still gets a row, named "unknown", so a
    // malformed entry neither hides its neighbours nor fails the call.
    writeFile(join(home, ".oru/agent/settings.json"), {
      packages: ["npm:@acme/scoped", { source: "npm:@acme/b@next" }, "git:github.com/ada/tools@v2", 7],
    });
    writeFile(join(workspace.path, ".oru/settings.json"), { packages: ["../local/kit"] });
    expect(
      (await packages.listInstalled()).map(({ name, version, scope }) => [name, version, scope]),
    ).toEqual([
      ["@acme/scoped", null, "global"],
      ["@acme/b", "next", "global"],
      ["ada/tools", "v2", "global"],
      ["unknown", null, "global"],
      ["kit", null, "project"],
    ]);
    // A global file that does not parse costs its own four rows and no more: the one entry of the
    // project file is still listed.
    writeFile(join(home, ".oru/agent/settings.json"), "{ broken");
    expect(await packages.listInstalled()).toHaveLength(1);
  });

  it("checks only what an update would move, and updates it", async () => {
    const { packages, global, site, updates, changes } = await start("oru");
    global.add("npm:plain", old("plain"));
    global.add("npm:tagged@next", old("tagged"));
    global.add("npm:pinned@1.0.0", old("pinned"));
    global.add("npm:@acme/scoped", old("@acme/scoped"));
    global.add("npm:unpublished", old("unpublished"));
    // Added without a manifest, unlike its neighbours. The site does offer `listed` at 2.0.0, yet
    // it is missing from the updates expected below.
    global.add("npm:listed");
    global.add("npm:../node_modules/plain");
    global.add("npm:ranged@^1", old("ranged"));
    // `tagged` follows its own tag, so it is offered 3.0.0-rc.1 and not the 2.0.0 of `latest`. The
    // exact version and the range `^1` yield no update, although 2.0.0 is published for both.
    expect(await updates()).toEqual([
      "npm:plain 2.0.0",
      "npm:tagged@next 3.0.0-rc.1",
      "npm:@acme/scoped 2.0.0",
    ]);
    // Eight entries lead to four requests, so the registry is not asked about entries whose answer
    // could not matter.
    expect(site.lookups).toHaveLength(4);
    // The slash of a scoped name is sent as %2f, which keeps scope and name together as one
    // segment of the path.
    expect(site.lookups).toContain("/registry/@acme%2fscoped/latest");

    expect((await packages.update("npm:plain")).success).toBe(true);
    // The run as a whole fails with a 404, but the entries that could move have moved: the check
    // two lines further on finds nothing left to update.
    expect(await packages.updateAll()).toEqual({ success: false, output: expect.stringContaining("404") });
    expect(changes()).toEqual(["update npm:plain", "update --extensions"]);
    expect(await updates()).toEqual([]);
  });

  it("runs nothing for a spec it refuses", async () => {
    const { packages, invoke, changes } = await start("oru");
    await expect(packages.remove("npm:x@^1")).rejects.toThrow("Invalid package specification");
    await expect(packages.install("--global")).rejects.toThrow("Invalid package specification");
    // Goes through the raw channel, because the typed bridge method would not let a number through
    // the compiler. The channel has to check its argument at run time.
    await expect(invoke("package:update", [7])).rejects.toThrow("packageSpec must be a string");
    expect(changes()).toEqual([]);
  });

  it("removes and updates whatever its list names, but no option", async () => {
    const { packages, workspace, changes } = await start("oru");
    const sources = ["../tools/my kit", "npm:ranged@^1 || ^2", "git:github.com/ada/tools#v2"];
    writeFile(join(workspace.path, ".oru/settings.json"), { packages: [...sources, "--extensions"] });
    // Update comes before remove because removing takes the source off the list, and being listed
    // is what makes these unusual strings acceptable. Install refuses the same strings, which hold
    // a space, a range with `||` or a `#`.
    for (const source of sources) {
      await packages.update(source);
      expect(await packages.remove(source)).toMatchObject({ success: true });
      await expect(packages.install(source)).rejects.toThrow("Invalid package specification");
    }
    // Listed like the others but still refused: the engine would read it as the option that
    // updates everything, the one `updateAll` passes itself.
    await expect(packages.update("--extensions")).rejects.toThrow("Invalid package specification");
    expect(changes()).toEqual(sources.flatMap((source) => [`update ${source}`, `remove ${source}`]));
    expect((await packages.listInstalled()).map(({ source }) => source)).toEqual(["--extensions"]);
  });

  it("asks the public registry on a machine without npm", async () => {
    const { global, site, updates } = await start("oru");
    const bin = tempDir("bin");
    // Exit code 127 is what a shell reports for a command it cannot find. The folder goes first on
    // PATH so that this program is found before a real npm.
    standInProgram(bin, "npm", { exitCode: 127 });
    setEnv({
      PATH: `${bin}:${process.env.PATH}`,
      ORU_DESKTOP_PACKAGE_REGISTRY_URL: site.env.npm_config_registry,
    });
    global.add("npm:plain", old("plain"));
    expect(await updates()).toEqual(["npm:plain 2.0.0"]);
  });

  it("asks the registries that npm is configured with; a project's only once it is trusted", async () => {
    const { global, site, home, workspace, updates } = await start("oru");
    const [ofScope, ofProject] = await Promise.all([startSite("4.0.0"), startSite("5.0.0")]);
    // In npm the environment outranks npmrc files, so the registry that `start` put there would
    // otherwise hide what the two files below say.
    setEnv({ npm_config_registry: "", npm_config_userconfig: join(home, ".npmrc") });
    writeFile(
      join(home, ".npmrc"),
      `registry=${site.env.npm_config_registry}\n@acme:registry=${ofScope.env.npm_config_registry}`,
    );
    // npm looks for a package.json to find the root of a project, and reads the project's .npmrc
    // from that root.
    writeFile(join(workspace.path, "package.json"), {});
    writeFile(join(workspace.path, ".npmrc"), `registry=${ofProject.env.npm_config_registry}`);
    global.add("npm:plain", old("plain"));
    global.add("npm:@acme/scoped", old("@acme/scoped"));

    expect(await updates()).toEqual(["npm:plain 2.0.0", "npm:@acme/scoped 4.0.0"]);
    expect(ofProject.lookups).toEqual([]);
    await workspaceTrustStore.trust(workspace.path);
    expect(await updates()).toEqual(["npm:plain 5.0.0", "npm:@acme/scoped 4.0.0"]);
  });
});

describe("Quon", () => {
  it("updates by installing again, and keeps features and the disabled state", async () => {
    const { packages, updates, changes } = await start("quon");
    const store = quonStore();
    store.marketplace["listed@market"] = "1.0.0";
    // Disabled and with chosen features, because an update is a fresh install and would lose both
    // unless they are carried over.
    store.add(old("@acme/scoped"), "npm:@acme/scoped@~1.0.0", {
      enabled: false,
      enabledFeatures: ["a", "b"],
    });
    store.add(old("plain"), "*");
    // An empty feature list differs from none at all: it must come back as `tagged@next[]`,
    // whereas `plain`, added without a list, is installed with no brackets.
    store.add(old("tagged"), "next", { enabledFeatures: [] });
    store.add(old("pinned"), "1.0.0");
    store.add(old("ranged"), "github:ada/ranged");
    expect(await updates()).toEqual(["@acme/scoped 2.0.0", "plain 2.0.0", "tagged 3.0.0-rc.1"]);

    // Two commands make up this update: the install, then a disable that restores the earlier
    // state. Their outputs are joined by a blank line.
    expect(await packages.update("@acme/scoped")).toEqual({
      success: true,
      output: "Installed npm:@acme/scoped@latest\n\nDisabled @acme/scoped",
    });
    expect((await packages.update("pinned")).output).toContain(
      "pinned is pinned or was not installed from npm",
    );
    await packages.update("listed@market");
    expect((await packages.updateAll()).success).toBe(true);
    await packages.remove("ranged");
    expect(changes()).toEqual([
      "install npm:@acme/scoped@latest[a,b]",
      "plugin disable @acme/scoped",
      "plugin upgrade listed@market",
      "plugin upgrade",
      "install plain@latest",
      "install tagged@next[]",
      "plugin uninstall ranged",
    ]);
    expect(quonStore().plugins["@acme/scoped"]).toEqual({ enabled: false, enabledFeatures: ["a", "b"] });
    expect((await packages.listInstalled()).map(({ source, version }) => `${source} ${version}`)).toEqual([
      "@acme/scoped 2.0.0",
      "plain 2.0.0",
      "tagged 3.0.0-rc.1",
      "pinned 1.0.0",
      "listed@market 2.0.0",
    ]);
  });

  it("changes nothing without its list, explains a missing bun, and goes on after a failed upgrade", async () => {
    const { packages, engine, changes, updates } = await start("quon");
    quonStore().add(old("plain"), "^1.0.0");
    // With the list unreadable the three calls differ: listing comes back empty, checking throws,
    // and updating everything reports the cause in its output. None of them goes on to run a
    // changing command.
    engine.script({ oneShots: [{ match: "plugin list", stderr: "store is locked", exitCode: 1 }] });
    expect(await packages.listInstalled()).toEqual([]);
    await expect(packages.checkUpdates()).rejects.toThrow("quon plugin list failed: store is locked");
    expect((await packages.updateAll()).output).toContain(
      "Could not read the Quon plugin list: store is locked",
    );
    expect(changes()).toEqual([]);

    engine.script({
      oneShots: [
        { match: "plugin list", stderr: "warning: old runtime" },
        { match: "upgrade", stderr: 'Executable not found in $PATH: "bun"', exitCode: 1 },
      ],
    });
    expect(await packages.updateAll()).toEqual({
      success: false,
      output: expect.stringMatching(/^Quon needs bun.*\n\nInstalled plain@latest$/),
    });
    expect(await updates()).toEqual([]);
  });

  it("is what the channels work on while it runs, though Oru is configured", async () => {
    const { bridge, packages, engine, workspace } = await start("oru");
    await bridge.session.switch(
      engine.pastSession({ cwd: workspace.path, kind: "quon", messages: ["Hi", "Yes"] }),
    );
    // The switch can return before the new engine is up, and the package calls below depend on
    // which engine is running.
    await expect.poll(() => bridge.oru.getStatus()).toMatchObject({ status: "running", engine: "quon" });
    await packages.install("npm:plain");
    // Checked before the list is read, since listing would add a command of its own and the match
    // requires exactly one.
    expect(engine.oneShots()).toMatchObject([{ kind: "quon", cwd: workspace.path }]);
    expect(await packages.listInstalled()).toMatchObject([{ source: "plain", version: "2.0.0" }]);
  });
});

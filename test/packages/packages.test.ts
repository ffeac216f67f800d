import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { setOruExecutableOverride } from "@main/engine/lookup/oru-cli";
import { runOruCli } from "@main/engine/run-oru-cli";
import { parseCatalogHtml } from "@main/packages/catalog-cards";
import { fetchPackageCatalog } from "@main/packages/package-catalog";
import { isValidPackageSpec } from "@shared/packages/package-spec";
import { isNewerVersion } from "@shared/packages/version-compare";
import { configureEngine } from "@test/engine/engine-host";
import { expect, it, onTestFinished } from "vitest";

/**
 * Builds the markup that the parser looks for. The crawl test reuses it, so its server speaks the
 * same format as the parsing test.
 */
const card = (name: string, attributes = "", body = "") =>
  `<article class="c" data-package-card="true" data-package-name="${name}" ${attributes}>\n${body}</article>`;

it("orders versions", () => {
  // From lowest to highest: text that is no version, pre-releases, then releases. Numeric parts
  // compare as numbers, so beta.9 comes before beta.10 and 1.2.9 before 1.2.10, where comparing
  // text would reverse both. A short `1.0` and a leading `v` are understood.
  const ascending = [
    "word",
    "1.0.0-alpha",
    "1.0.0-alpha.1",
    "1.0.0-alpha.beta",
    "1.0.0-beta.9",
    "1.0.0-beta.10",
    "1.0",
    "v1.2.9",
    "1.2.10",
  ];
  for (const [i, a] of ascending.entries()) {
    // Compares every version with every other and with itself. On the diagonal `i > j` is false,
    // so a version must not count as newer than itself.
    for (const [j, b] of ascending.entries()) expect(isNewerVersion(a, b), `${a} > ${b}`).toBe(i > j);
  }
  expect(isNewerVersion("2.0.0-rc-2", "2.0.0-rc-1")).toBe(false);
});

it("accepts only specs that are safe on a command line", () => {
  // One valid spec, then one reason for refusal after another: empty, 201 characters long, a
  // space, a shell separator, a relative path, an option, a Windows path and a trailing line
  // break.
  const specs = ["npm:@scope/name@1.2.3", "", "a".repeat(201), "a b", "a;b", "./a", "-g", "C:\\a", "a\n"];
  expect(specs.filter(isValidPackageSpec)).toEqual([specs[0]]);
});

it("reads catalogue cards", () => {
  // The link to an issue stands before the link to the repository, so taking the first GitHub
  // address would give the wrong `repoUrl`.
  const body = `<p class="packages-desc"> Searches </p><div class="packages-meta"><span>ada</span><span>1K/mo</span></div>
    <i data-type="skill"></i><a href="https://github.com/a/b/issues/1"></a><a href="https://github.com/a/b"></a>`;
  // Three cards go in and two come out: the one with an empty name is dropped, which the empty
  // `rest` confirms.
  const [full, bare, ...rest] = parseCatalogHtml(
    card("web", 'data-package-downloads="1000" data-package-date="0"', body) +
      card("") +
      card("bare", 'data-package-date="x"'),
  );
  expect(full).toEqual({
    name: "web",
    description: "Searches",
    author: "ada",
    type: "skill",
    downloads: 1000,
    downloadsDisplay: "1K/mo",
    updatedAt: "1970-01-01T00:00:00.000Z",
    npmUrl: null,
    repoUrl: "https://github.com/a/b",
    installCommand: "npm:web",
  });
  // A date that is no number becomes an empty string instead of an invalid date; the missing type
  // and download count get defaults.
  expect(bare).toMatchObject({ name: "bare", type: "package", downloads: 0, updatedAt: "" });
  expect(rest).toEqual([]);
});

it("crawls the catalogue once, in batches, and keeps no failure", async () => {
  let requests = 0;
  let isDown = true;
  const server = createServer((request, response) => {
    const page = Number(request.url!.split("=")[1]);
    if (request.url!.startsWith("/up")) requests++;
    if (isDown) return void response.destroy();
    // Pages up to 9 carry 50 new cards each. Later pages repeat a card of page 1, so the total of
    // 9 × 50 = 450 holds only if duplicates are dropped and the crawl ends by itself.
    response.end(
      Array.from({ length: page <= 9 ? 50 : 1 }, (_, index) =>
        card(page <= 9 ? `p${page}-n${index}` : "p1-n0"),
      ).join(""),
    );
  }).listen(0, "127.0.0.1");
  onTestFinished(() => void server.close());
  // Port 0 lets the system choose a free port, which is known only once the server listens.
  await once(server, "listening");
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;

  process.env.ORU_DESKTOP_CATALOG_URL = `${address}/down`;
  // Dropped connections give an empty catalogue, not an error. Had that answer been kept, the
  // calls after `isDown` changes would be empty too.
  expect(await fetchPackageCatalog()).toEqual([]);
  isDown = false;
  process.env.ORU_DESKTOP_CATALOG_URL = `${address}/up`;
  // A blank query returns everything. Words may come in any order and case: `N49 p9` finds p9-n49.
  const [all, found] = await Promise.all([fetchPackageCatalog(" "), fetchPackageCatalog("N49 p9")]);
  expect(all).toHaveLength(450);
  expect(found.map(({ name }) => name)).toEqual(["p9-n49"]);
  await fetchPackageCatalog();
  // Three calls have been made since the server came back, two at once and one later, yet this is
  // the cost of a single crawl.
  expect(requests).toBe(16);
});

it("turns every end of an engine command into a result", async () => {
  const oneShots = [
    { match: " a$", text: "Removed" },
    { match: "bad", stderr: "no such package", exitCode: 1 },
    { match: "slow", hold: "never" },
  ];
  const engine = configureEngine({ script: { oneShots } });
  const run = (args: string[], kind?: "quon", timeoutMs = 30_000) =>
    runOruCli(args, process.env.HOME!, timeoutMs, kind);
  expect((await run(["remove", "a"])).success).toBe(true);
  // The same arguments are translated for Quon, where `remove a` is run as `plugin uninstall a`.
  await run(["remove", "a"], "quon");
  expect(engine.oneShots().map(({ argv }) => argv.join(" "))).toEqual(["remove a", "plugin uninstall a"]);
  expect(await run(["install", "bad"])).toEqual({
    success: false,
    output: expect.stringContaining("no such package"),
  });
  // The scripted command does not end by itself, so the 300 ms limit has to end it.
  expect(await run(["install", "slow"], undefined, 300)).toEqual({
    success: false,
    output: expect.stringContaining("timed out"),
  });
  // Kept for last: `run` passes no kind below and still hits the missing program, so the earlier
  // calls without a kind would have failed as well.
  setOruExecutableOverride("/no/quon", "quon");
  expect(await run(["--version"])).toEqual({
    success: false,
    output: expect.stringContaining("does not exist"),
  });
});

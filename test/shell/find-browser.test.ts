/*
 * Builds throwaway program and snap folders of executable shell files, and checks which browsers
 * the search reports for a given PATH, and in what order.
 */
import { mkdirSync, symlinkSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { findBrowsers } from "@main/shell/browser/find-browser.mjs";
import { tempDir } from "@test/support/sandbox";
import { expect, it } from "vitest";

it("finds each browser once, snaps last, and no script that only asks for a snap", () => {
  const root = tempDir();
  const [programs, snaps] = [join(root, "usr/bin"), join(root, "snap/bin")];
  const install = (folder: string, name: string, line = "") => {
    mkdirSync(folder, { recursive: true });
    writeFileSync(join(folder, name), `#!/bin/sh\n${line}`, { mode: 0o755 });
    return join(folder, name);
  };
  const find = () => findBrowsers({ PATH: `${programs}:${snaps}` });

  const toSnap = install(programs, "chromium-browser", `exec ${snaps}/chromium "$@"`);
  // The one program on the PATH so far execs a snap that isn't installed, so there is nothing to
  // find.
  expect(find()).toEqual([]);
  const chromium = install(snaps, "chromium");
  const chrome = install(programs, "google-chrome-stable");
  symlinkSync(chrome, join(programs, "google-chrome"));
  expect(find()).toEqual([{ program: chrome }, { program: chromium, snap: "chromium" }]);

  // The snap folder is off this PATH, so the snap's name has to come from the script's exec line.
  const named = findBrowsers({ PATH: programs, ORU_DESKTOP_BROWSER: "chromium-browser" });
  expect(named).toEqual([{ program: toSnap, snap: "chromium" }]);
});

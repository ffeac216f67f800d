// Runs before every test file: gives it an empty home and data folder, and nothing of the developer's own.
import { mkdirSync, mkdtempSync, realpathSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll } from "vitest";

/** The certificates among them cost every Node that starts some 40 ms. */
const INHERITED_SETTINGS =
  /^(ORU_(?!DESKTOP_BROWSER$)|QUON_|MORLEX_|TYPESAFE_|XDG_|GIT_|DBUS_|LC_|LANGUAGE$|DISPLAY$|WAYLAND_|NODE_EXTRA_CA_CERTS$)/;

const root = realpathSync(mkdtempSync(join(tmpdir(), "oru-test-")));

/** A new empty folder, removed when the test file ends. */
export function tempDir(name = "folder"): string {
  const folder = join(mkdtempSync(join(root, "t-")), name);
  mkdirSync(folder);
  return folder;
}

/** Points this process at another empty home and data folder. */
export function freshHome(): { home: string; dataDir: string } {
  const home = tempDir("home");
  const dataDir = tempDir("data");
  Object.assign(process.env, { HOME: home, USERPROFILE: home, ORU_DESKTOP_USER_DATA_DIR: dataDir });
  return { home, dataDir };
}

for (const name of Object.keys(process.env)) if (INHERITED_SETTINGS.test(name)) delete process.env[name];
process.env.LANG = "C.UTF-8";
// Every start asks the first two services, the package browser the third; in a test the question must not leave the machine.
process.env.ORU_DESKTOP_CATALOG_URL = "http://127.0.0.1:1/";
process.env.MORLEX_DESKTOP_LATEST_URL = "http://127.0.0.1:1/";
process.env.ORU_DESKTOP_PACKAGE_REGISTRY_URL = "http://127.0.0.1:1/";
process.env.npm_config_registry = "http://127.0.0.1:1/";
freshHome();

afterAll(() => rmSync(root, { recursive: true, force: true, maxRetries: 10 }));

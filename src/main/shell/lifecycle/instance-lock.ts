/** One process per data folder: a lock that the system frees on a crash, and a socket to tell its holder. */
import { once } from "node:events";
import { lstatSync, realpathSync, rmSync, writeFileSync } from "node:fs";
import { createRequire } from "node:module";
import { connect, createServer } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as delay } from "node:timers/promises";
import { keepToOwner } from "@main/storage/keep-to-owner";
import { sha256 } from "@main/util/digest";
import { errorCode } from "@shared/util/errors";
import type Sqlite from "better-sqlite3";
import { startFailure } from "../browser/start-failure";
import { warn } from "../warn";

// The browser waits for the lock, and `import` would first load a scanner for the package's exports.
const Database: typeof Sqlite = createRequire(import.meta.url)("better-sqlite3");

const LOCK_FILE = "instance.lock";
const OWNER_ONLY = 0o600;
const ATTEMPTS = 40;
const RETRY_MS = 50;
const isWindows = process.platform === "win32";

/** Named by a hash, since a socket's path may have only about a hundred bytes. */
function socketPath(dataDir: string): string {
  const name = `morlex-oru-${sha256(realpathSync(dataDir)).slice(0, 16)}`;
  return isWindows ? `\\\\.\\pipe\\${name}` : join(process.env.XDG_RUNTIME_DIR || tmpdir(), `${name}.sock`);
}

/** The connection itself is the whole message. */
async function tellHolder(path: string): Promise<boolean> {
  if (!isWindows && lstatSync(path, { throwIfNoEntry: false })?.uid !== process.getuid?.()) return false;
  const socket = connect(path);
  try {
    await once(socket, "connect");
    return true;
  } catch {
    return false;
  } finally {
    socket.destroy();
  }
}

/** Whoever can read the file can lock it. */
function makePrivate(file: string): void {
  writeFileSync(file, "", { flag: "a", mode: OWNER_ONLY });
  keepToOwner(file);
}

/** The first native code that runs, and so the first to find itself compiled for another Node. */
async function openDatabase(file: string): Promise<Sqlite.Database> {
  try {
    return new Database(file, { timeout: 0 });
  } catch (error) {
    if (errorCode(error) !== "ERR_DLOPEN_FAILED") throw error;
    throw await startFailure("app.otherNode", { version: process.versions.node });
  }
}

async function tryLock(file: string): Promise<Sqlite.Database | undefined> {
  makePrivate(file);
  const database = await openDatabase(file);
  try {
    return database.exec("PRAGMA journal_mode = MEMORY; BEGIN EXCLUSIVE");
  } catch (error) {
    database.close();
    if (errorCode(error) === "SQLITE_BUSY") return undefined;
    throw error;
  }
}

function listen(path: string, onSecondInstance: () => void) {
  const server = createServer((socket) => {
    socket.destroy();
    onSecondInstance();
  });
  const giveUp = (error: unknown) => warn("A second start will not be heard", error);
  try {
    if (!isWindows) rmSync(path, { force: true });
    server.on("error", giveUp).listen(path);
  } catch (error) {
    giveUp(error);
  }
  return server;
}

/** Holds the lock until the process ends. False when its holder was told; fails when that can't be reached. */
export async function acquireInstanceLock(dataDir: string, onSecondInstance: () => void): Promise<boolean> {
  const path = socketPath(dataDir);
  const file = join(dataDir, LOCK_FILE);
  for (let attempt = 0; attempt < ATTEMPTS; attempt++) {
    // The socket is asked first: the holder loses its lock whenever any of its code opens the file.
    if (await tellHolder(path)) return false;
    const lock = await tryLock(file);
    if (lock) {
      const server = listen(path, onSecondInstance);
      process.once("exit", () => {
        server.close();
        lock.close();
      });
      return true;
    }
    await delay(RETRY_MS);
  }
  throw await startFailure("app.dataFolderLocked", { path: file });
}

import { stat } from "node:fs/promises";
import { setTimeout } from "node:timers/promises";

const MAX_WAIT_MS = 2_000;

/**
 * Stores are read at once, and a folder on a network that is gone would hold up the whole host. So a first look is made
 * aside; the result tells whether the folder answers, be it that it is missing.
 */
export function createFolderCheck(): (path: string) => Promise<boolean> {
  /** One for each folder: a look that hangs keeps one of the host's few file threads. */
  const looks = new Map<string, Promise<boolean>>();

  function look(path: string): Promise<boolean> {
    const answered = () => {
      looks.delete(path);
      return true;
    };
    const running = looks.get(path) ?? stat(path).then(answered, answered);
    looks.set(path, running);
    return running;
  }

  return (path) => Promise.race([look(path), setTimeout(MAX_WAIT_MS, false, { ref: false })]);
}

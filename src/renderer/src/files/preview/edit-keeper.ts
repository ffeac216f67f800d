import { sha256 } from "@renderer/util/sha256";
import { createStaleGuard } from "@shared/util/stale-guard";

/** What a browser that dies may cost at most: half a second of typing; in a text of 10 MB, six seconds. */
const keepDelay = (text: string) => 500 + text.length / 2000;

/**
 * Keeps the unsaved edits of a file with the host alone, for the next time it is opened: it may be too long for the
 * local storage, which all other drafts share.
 */
export function createEditKeeper(path: string) {
  const handovers = createStaleGuard();
  /** `savedContent` is what the file held when they began. */
  let latest: { text: string; savedContent: string } | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let digest = { content: "", done: sha256("") };

  async function handOver(): Promise<void> {
    const isLatest = handovers.begin();
    const edits = latest;
    if (!edits) return;
    if (digest.content !== edits.savedContent)
      digest = { content: edits.savedContent, done: sha256(edits.savedContent) };
    const savedDigest = await digest.done;
    if (!isLatest()) return;
    // Without a host there is nothing to keep it with, and the window has the text.
    await oruDesktop.files.keepEdits(path, { text: edits.text, savedDigest }).catch(() => {});
    if (!isLatest()) return;
    timer = undefined;
    if (latest && latest !== edits) keep(latest.text, latest.savedContent);
  }

  function keep(text: string, savedContent: string): void {
    latest = { text, savedContent };
    timer ??= setTimeout(handOver, keepDelay(text));
  }

  return {
    keep,
    forget(): void {
      if (!latest) return;
      latest = null;
      handovers.drop();
      clearTimeout(timer);
      timer = undefined;
      void oruDesktop.files.keepEdits(path, null).catch(() => {});
    },
  };
}

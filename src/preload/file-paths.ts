/**
 * A page can't learn a file's path; the host can, but not at once. So an event that brings files is
 * stopped before page code sees it, and repeated when their paths are known.
 */
import { SHELL_CHANNELS } from "@shared/shell/page-boot";
import type { HostLink } from "./bridge";

/** The real data transfer is emptied when its event ends, and a rebuilt one can't tell folders from files. */
function snapshot(transfer: DataTransfer) {
  const texts = new Map(transfer.types.map((type) => [type, transfer.getData(type)]));
  const items = Array.from(transfer.items, (item) => {
    const { kind, type } = item;
    const file = item.getAsFile();
    const entry = item.webkitGetAsEntry();
    return {
      kind,
      type,
      getAsFile: () => file,
      webkitGetAsEntry: () => entry,
      getAsString: (callback: (text: string) => void) => kind === "string" && callback(texts.get(type) ?? ""),
    };
  });
  const files = [...transfer.files];
  return {
    types: [...texts.keys()],
    items,
    files: Object.assign(files, { item: (index: number) => files[index] ?? null }),
    dropEffect: transfer.dropEffect,
    effectAllowed: transfer.effectAllowed,
    getData: (type: string) => texts.get(type) ?? "",
  };
}

/** Returns the bridge's `getPathForFile`. */
export function trackFilePaths(link: HostLink): (file: object) => string {
  const paths = new WeakMap<object, string>();

  async function learnPaths(files: File[]) {
    // The host reaches the file objects through a global that lives as long as the question.
    const handle = crypto.randomUUID();
    Object.defineProperty(window, handle, { value: files, configurable: true });
    const found = (await link.invoke(SHELL_CHANNELS.filePaths, [handle]).catch(() => [])) as string[];
    Reflect.deleteProperty(window, handle);
    for (const [index, file] of files.entries()) paths.set(file, found[index] ?? "");
  }

  async function repeatDrop(event: DragEvent) {
    if (!event.isTrusted || !event.dataTransfer?.types.includes("Files")) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    const [target] = event.composedPath();
    const transfer = snapshot(event.dataTransfer);
    const repeated = Object.defineProperty(new DragEvent("drop", event), "dataTransfer", { value: transfer });
    await learnPaths([...transfer.files, ...transfer.items.flatMap((item) => item.getAsFile() ?? [])]);
    target?.dispatchEvent(repeated);
  }

  async function repeatChoice(event: Event) {
    const [target] = event.composedPath();
    if (!event.isTrusted || !(target instanceof HTMLInputElement) || !target.files?.length) return;
    event.stopImmediatePropagation();
    if (event.type !== "change") return;
    await learnPaths([...target.files]);
    for (const type of ["input", "change"]) target.dispatchEvent(new Event(type, { bubbles: true }));
  }

  addEventListener("drop", repeatDrop, true);
  addEventListener("input", repeatChoice, true);
  addEventListener("change", repeatChoice, true);
  return (file) => paths.get(file) ?? "";
}

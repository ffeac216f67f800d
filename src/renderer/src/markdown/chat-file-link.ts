import { useAppStore } from "@renderer/store/app-store";
import { IMAGE_EXTENSIONS, openFilePreview } from "@renderer/store/interface/open-file-preview";
import { panelRoot } from "@renderer/store/workspaces/panel-root";
import type { FileSearchResult } from "@shared/files/types";

const TEXT_EXTENSIONS =
  `txt md mdx rst log csv tsv json jsonc json5 yaml yml toml ini conf cfg env properties xml html
  htm css scss less vue svelte js mjs cjs jsx ts tsx py pyi rb php go rs java kt kts scala swift dart c h cc cpp cxx
  hpp hh cs m mm lua pl pm r jl ex exs erl clj cljs edn hs ml fs sh bash zsh ps1 bat cmd sql graphql gql proto tcl
  gradle groovy lock gitignore dockerignore editorconfig`.split(/\s+/);
const FILE_EXTENSIONS = new Set([...TEXT_EXTENSIONS, "pdf", ...IMAGE_EXTENSIONS]);
/** Code in a line is mostly no path, so few signs may stand in one. A link says that it leads somewhere. */
const PLAIN_PATH = /^(?:[a-z]:)?[\p{L}\p{M}\p{N}_./\\-]+$/iu;
const OTHER_ADDRESS = /^[a-z][\w+.-]+:|\?/i;

const withSlashes = (path: string) => path.replaceAll("\\", "/").replace(/^\.\//, "");
const comparable = (path: string) => withSlashes(path).toLowerCase();
const isAbsolutePath = (path: string) => /^(?:[a-z]:)?\//.test(comparable(path));
const activeFolder = () => panelRoot() ?? useAppStore.getState().activeWorkspace?.path;

/** The rest of an absolute path, joined with "/"; null for one that doesn't lie in the folder. */
function pathBelow(folder: string | undefined, path: string): string | null {
  if (folder === undefined || comparable(path).includes("/../")) return null;
  const root = withSlashes(folder).replace(/\/+$/, "");
  const isInside = `${comparable(path)}/`.startsWith(`${root.toLowerCase()}/`);
  return isInside ? withSlashes(path).slice(root.length + 1) : null;
}

function namesFile(path: string, folder = activeFolder()): boolean {
  const extension = /.\.([a-z\d]+)$/i.exec(path)?.[1];
  if (!extension || !FILE_EXTENSIONS.has(extension.toLowerCase())) return false;
  return !isAbsolutePath(path) || pathBelow(folder, path) !== null;
}

export function looksLikeFilePath(text: string, folder?: string): boolean {
  const path = text.trim();
  return PLAIN_PATH.test(path) && namesFile(path, folder);
}

/** The file that a link leads to, also to one of its lines or headings. */
export function linkedFile(href: string): string | null {
  const address = href.replace(/(?::\d[\d-]*){1,2}$|#.*$/, "");
  if (OTHER_ADDRESS.test(address)) return null;
  const path = decoded(address);
  return namesFile(path) ? path : null;
}

function decoded(address: string): string {
  try {
    return decodeURIComponent(address);
  } catch {
    // A "%" of its own.
    return address;
  }
}

function bestMatch(results: FileSearchResult[], path: string, name: string): FileSearchResult | undefined {
  const wanted = comparable(path);
  return (
    results.find((file) => comparable(file.relativePath) === wanted) ??
    results.find((file) => comparable(file.relativePath).endsWith(`/${wanted}`)) ??
    results.find((file) => file.name.toLowerCase() === name.toLowerCase()) ??
    results[0]
  );
}

/** An answer may name files that don't exist; then nothing happens. */
export async function openFileFromChat(text: string): Promise<void> {
  const path = text.trim();
  const name = path.replace(/^.*[\\/]/, "");
  if (isAbsolutePath(path)) {
    const relativePath = pathBelow(activeFolder(), path);
    if (relativePath !== null) await openFilePreview({ name, path, relativePath });
    return;
  }
  const file = bestMatch(await oruDesktop.files.search(name).catch(() => []), path, name);
  if (file) await openFilePreview(file);
}

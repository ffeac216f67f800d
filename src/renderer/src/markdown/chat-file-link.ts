import { useAppStore } from "@renderer/store/app-store";
import { IMAGE_EXTENSIONS, openFilePreview } from "@renderer/store/interface/open-file-preview";
import { bringRepoForward } from "@renderer/store/workspaces/git-operation";
import { panelRoot } from "@renderer/store/workspaces/panel-root";
import { joinWorkspacePath } from "@renderer/util/workspace-path";
import type { FileSearchResult } from "@shared/files/types";
import type { LinkedRepo } from "@shared/workspaces/linked-task";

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
const activeWorkspace = () => useAppStore.getState().activeWorkspace;

function activeFolders(): string[] {
  const { linkedTask, path } = activeWorkspace() ?? {};
  return linkedTask?.repos.map(({ workPath }) => workPath) ?? (path === undefined ? [] : [path]);
}

/** The rest of an absolute path, joined with "/"; null for one that doesn't lie in the folder. */
function pathBelow(folder: string, path: string): string | null {
  if (comparable(path).includes("/../")) return null;
  const root = withSlashes(folder).replace(/\/+$/, "");
  const isInside = `${comparable(path)}/`.startsWith(`${root.toLowerCase()}/`);
  return isInside ? withSlashes(path).slice(root.length + 1) : null;
}

function namesFile(path: string, folders = activeFolders()): boolean {
  const extension = /.\.([a-z\d]+)$/i.exec(path)?.[1];
  if (!extension || !FILE_EXTENSIONS.has(extension.toLowerCase())) return false;
  return !isAbsolutePath(path) || folders.some((folder) => pathBelow(folder, path) !== null);
}

export function looksLikeFilePath(text: string, folders?: string[]): boolean {
  const path = text.trim();
  return PLAIN_PATH.test(path) && namesFile(path, folders);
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

type FoundFile = Pick<FileSearchResult, "name" | "path" | "relativePath">;

/** In a linked task, those of the main repository come first, as its agent works there, and then those of the one on view. */
async function searchFiles(name: string): Promise<FileSearchResult[]> {
  const { id = "", linkedTask } = activeWorkspace() ?? {};
  if (!linkedTask) return oruDesktop.files.search(name);
  const rank = ({ role, workPath }: LinkedRepo) => (role === "main" ? 0 : workPath === panelRoot() ? 1 : 2);
  const repos = linkedTask.repos.toSorted((one, other) => rank(one) - rank(other));
  const found = repos.map((repo) => oruDesktop.linkedTask.searchFiles(id, repo.name, name));
  return (await Promise.all(found)).flat();
}

async function findFile(path: string, name: string): Promise<FoundFile | undefined> {
  if (isAbsolutePath(path)) {
    const places = activeFolders().map((folder) => pathBelow(folder, path));
    const relativePath = places.find((place) => place !== null);
    return relativePath === undefined ? undefined : { name, path, relativePath };
  }
  const wanted = comparable(path);
  const files = await searchFiles(name);
  return (
    files.find((file) => comparable(file.relativePath) === wanted) ??
    files.find((file) => comparable(file.relativePath).endsWith(`/${wanted}`)) ??
    files.find((file) => file.name.toLowerCase() === name.toLowerCase())
  );
}

/** The agent may lead from the main repository to one beside it. */
function besideMainRepo(path: string): string {
  const beside = path.replace(/^\.\.(?=[\\/])/, activeWorkspace()?.path.replace(/[\\/][^\\/]+$/, "") ?? "");
  return isAbsolutePath(beside) && activeFolders().some((folder) => pathBelow(folder, beside))
    ? beside
    : path;
}

/** Where a link in the text of a file leads: "../a.ts" in "/shop/docs/guide.md" to "/shop/a.ts". */
function pathFrom(textFile: string, path: string): string {
  const [steps = ""] = /^(?:\.\.?\/)*/.exec(withSlashes(path)) ?? [];
  // The file's own name goes, too.
  const folder = new RegExp(`(?:[\\\\/][^\\\\/]+){${steps.split("../").length}}$`);
  return joinWorkspacePath(textFile.replace(folder, ""), withSlashes(path).slice(steps.length));
}

/** What an agent wrote into a file may start from the project's folder all the same. */
async function besideTextFile(textFile: string, path: string): Promise<string> {
  const place = pathFrom(textFile, path);
  const { exists, isDirectory } = await oruDesktop.system.pathKind(place);
  return exists && !isDirectory ? place : path;
}

async function openFile(text: string, textFile?: string): Promise<void> {
  const named = text.trim();
  const path = besideMainRepo(textFile ? await besideTextFile(textFile, named) : named);
  const file = await findFile(path, path.replace(/^.*[\\/]/, ""));
  if (!file) return;
  const { id = "", linkedTask } = activeWorkspace() ?? {};
  const repo = linkedTask?.repos.find(({ workPath }) => pathBelow(workPath, file.path) !== null);
  const isInFront = !repo || repo.workPath === panelRoot();
  if (isInFront || (await bringRepoForward(id, repo.name))) await openFilePreview(file);
}

/** An answer may name files that don't exist; then nothing happens. The second file is the one whose text has the link. */
export const openFileFromChat = (text: string, textFile?: string) => openFile(text, textFile).catch(() => {});

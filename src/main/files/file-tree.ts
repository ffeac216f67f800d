import type { Dirent } from "node:fs";
import { stat } from "node:fs/promises";
import type { FileTreeNode } from "@shared/files/types";
import { mapWithConcurrency } from "@shared/util/concurrency";
import { type FilePlace, listEntries, placeIn, skipUnlistable } from "./folder-listing";
import type { IgnoreRule } from "./ignore-rule";

/** In each folder. Listings that arrive together are worked through without a pause for anything else. */
const FOLDERS_AT_ONCE = 4;

const collator = new Intl.Collator();

/** Folders first. A link to a folder stands among the files, though it opens like a folder. */
function inTreeOrder(left: Dirent, right: Dirent): number {
  return Number(right.isDirectory()) - Number(left.isDirectory()) || collator.compare(left.name, right.name);
}

export async function buildFileTree(
  root: FilePlace,
  maxDepth: number,
  opened: ReadonlySet<string>,
  isIgnored: IgnoreRule,
): Promise<FileTreeNode> {
  // Spelled out, since a spread costs several times as much, and there may be 50,000.
  const fileNode = ({ name, path, relativePath }: FilePlace): FileTreeNode => ({
    name,
    path,
    relativePath,
    type: "file",
  });

  async function buildTree(place: FilePlace, depth: number, entry?: Dirent): Promise<FileTreeNode> {
    // The listing already tells what everything but a link is.
    if (!entry?.isDirectory() && !(await stat(place.path)).isDirectory()) return fileNode(place);

    const isRead = depth < maxDepth || opened.has(place.relativePath);
    const entries = isRead ? await listEntries(place.path, depth, isIgnored) : [];
    const children = await mapWithConcurrency(entries.sort(inTreeOrder), FOLDERS_AT_ONCE, async (child) => {
      const childPlace = placeIn(place, child.name);
      return child.isFile()
        ? fileNode(childPlace)
        : buildTree(childPlace, depth + 1, child).catch(skipUnlistable);
    });
    return { ...place, type: "directory", children: children.flat() };
  }
  return buildTree(root, 0);
}

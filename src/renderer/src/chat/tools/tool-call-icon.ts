/*
 * Picks the icon for a tool name by its kind, with the terminal for names of no known kind; the
 * Record type makes a new ToolKind without an icon a type error.
 */
import { type ToolKind, toolKind } from "@renderer/transcript/tool-kind";
import {
  FilePen,
  FilePlus,
  FileText,
  FolderTree,
  Globe,
  type LucideIcon,
  Search,
  Terminal,
} from "lucide-react";

const TOOL_CALL_ICONS: Record<ToolKind, LucideIcon> = {
  fetch: Globe,
  read: FileText,
  write: FilePlus,
  edit: FilePen,
  run: Terminal,
  search: Search,
  list: FolderTree,
};

export function toolCallIconFor(name: string): LucideIcon {
  return TOOL_CALL_ICONS[toolKind(name) ?? "run"];
}

import type { WorkspaceContentStore } from "@main/content/store/content-store";
import type { ContentReference } from "@shared/content/workspace-references";

/** A file of a hosted store, with the beginning of its text. */
export interface PageFile {
  id: string;
  name: string;
  reference: ContentReference;
  excerpt: string;
}

/** What file intake knows of the texts of files. */
export interface IntakeReads {
  /** The store of the workspace's private documents. */
  privateStore(workspaceId: string): Promise<WorkspaceContentStore>;
  /** The ids of the private files that fit. */
  privateSearch(workspaceId: string, query: string): Promise<string[]>;
  privateText(workspaceId: string, id: string): Promise<string | null>;
  pageFiles(
    workspaceId: string,
    query: string,
    paging: { offset: number; limit: number },
  ): Promise<PageFile[]>;
}

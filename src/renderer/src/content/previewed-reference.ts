// Apart from `openReference`, whose schemas would bring their library into the first load.
import type { ContentReference } from "@shared/content/workspace-references";
import { create } from "zustand";

/** What the reference preview is asked to show. */
export const useReferencePreview = create<{ reference: ContentReference | null }>()(() => ({
  reference: null,
}));

// Apart from `openReference`, whose schemas would bring their library into the first load.
import type { ContentReference } from "@shared/content/workspace-references";
import { create } from "zustand";

/** What the reference preview shows; the window has one. */
export const useReferencePreview = create<{ reference: ContentReference | null }>()(() => ({
  reference: null,
}));

export const closeReference = () => useReferencePreview.setState({ reference: null });
